#include "hscript/ScriptCompiler.h"

namespace {
using Node = ScriptNode;

// Whether value() may write to the target register before it has read all variables of the node.
bool writesEarly(const Node* node) {
    switch (node->kind) {
    case Node::Constant:
    case Node::Template:
    case Node::Local:
    case Node::Global:
    case Node::Field:
    case Node::Index:
    case Node::Function:
    case Node::Is:
    case Node::Unary:
    case Node::Binary: return false;
    default: return true;
    }
}
}

void ScriptCompiler::assign(const Node* node, int target) {
    const Node* place = node->parts[0];
    const Node* right = node->parts[1];
    if (place->kind == Node::Local) return assignLocal(node, target);
    const LValue lvalue = prepareLValue(place, right);
    const int result = newRegister();
    if (node->operation == Node::None) {
        // If the right side is a local variable, write from its register instead of copying it first.
        const int from = isRegister(right) ? operand(right) : (value(right, result), result);
        write(lvalue, from);
        if (target >= 0) reread(lvalue, from, target);
        return;
    }
    read(lvalue, result);
    int done = -1;
    if (node->operation == Node::Default) {
        done = jump(Op::JumpUnlessNull, result);
        value(right, result);
    } else {
        calculate(node->operation, result, result, right);
    }
    write(lvalue, result);
    if (done >= 0) patchToHere(done);
    if (target >= 0) emit({Op::Move, target, result});
}

void ScriptCompiler::assignLocal(const Node* node, int target) {
    const Node* place = node->parts[0];
    const Node* right = node->parts[1];
    const ScriptVariable* variable = place->variables[0];
    const bool isDirect = isRegister(place);
    if (node->operation == Node::None) {
        const int result = isDirect && !writesEarly(right) ? variable->place : newRegister();
        value(right, result);
        writeLocal(variable, result);
        moveResult(result, target);
        return;
    }
    const int result = isDirect ? variable->place : newRegister();
    if (!isDirect) value(place, result);
    if (node->operation == Node::Default) {
        const int done = jump(Op::JumpUnlessNull, result);
        const int other = newRegister();
        value(right, other);
        emit({Op::Move, result, other});
        patchToHere(done);
    } else {
        calculate(node->operation, result, operand(place, right), right);
    }
    writeLocal(variable, result);
    moveResult(result, target);
}

void ScriptCompiler::moveResult(int result, int target) {
    if (target >= 0 && target != result) emit({Op::Move, target, result});
}

void ScriptCompiler::increment(const Node* node, int target) {
    const Node* place = node->parts[0];
    const int one = constant(1);
    const Op::Code code = node->operation == Node::Add ? Op::AddConstant : Op::SubtractConstant;
    const bool givesOld = target >= 0 && !node->isPrefix;
    if (isRegister(place)) {
        const int variable = place->variables[0]->place;
        if (givesOld && target != variable) emit({Op::Move, target, variable});
        emit({code, variable, variable, one});
        if (!givesOld) moveResult(variable, target);
        return;
    }
    const int result = newRegister();
    if (place->kind == Node::Local) {
        value(place, result);
        if (givesOld) emit({Op::Move, target, result});
        emit({code, result, result, one});
        writeLocal(place->variables[0], result);
    } else {
        const LValue lvalue = prepareLValue(place, nullptr);
        read(lvalue, result);
        if (givesOld) emit({Op::Move, target, result});
        emit({code, result, result, one});
        write(lvalue, result);
    }
    if (!givesOld) moveResult(result, target);
}

ScriptCompiler::LValue ScriptCompiler::prepareLValue(const Node* node, const Node* later) {
    if (node->kind == Node::Global) return {node, 0, global(node->text)};
    if (node->kind == Node::Index) {
        // The index runs after the object, and the right side after both. Copy a variable to a new register
        // if later code may assign to it.
        const bool changes = (later && later->assigns) || node->parts[1]->assigns;
        const int object = changes ? copied(node->parts[0]) : operand(node->parts[0]);
        return {node, object, later && later->assigns ? copied(node->parts[1]) : operand(node->parts[1])};
    }
    const int object = operand(node->parts[0], later);
    if (node->kind == Node::SafeField) chains_.back()->push_back(jump(Op::JumpIfNull, object));
    return {node, object, site(node->text, node->parts[0])};
}

void ScriptCompiler::read(const LValue& lvalue, int target) {
    if (lvalue.node->kind == Node::Global)
        emit({Op::GetGlobal, target, lvalue.index});
    else if (lvalue.node->kind == Node::Index)
        emit({Op::GetIndex, target, lvalue.object, lvalue.index});
    else
        emit({Op::GetField, target, lvalue.object, lvalue.index});
}

void ScriptCompiler::write(const LValue& lvalue, int from) {
    if (lvalue.node->kind == Node::Global)
        emit({Op::SetGlobal, from, lvalue.index});
    else if (lvalue.node->kind == Node::Index)
        emit({Op::SetIndex, lvalue.object, lvalue.index, from});
    else
        emit({Op::SetField, lvalue.object, from, lvalue.index});
}

// Puts the value of an assignment into `target`. Reads a member again, because its setter may have changed
// the value.
void ScriptCompiler::reread(const LValue& lvalue, int from, int target) {
    if (lvalue.node->kind == Node::Field || lvalue.node->kind == Node::SafeField)
        read(lvalue, target);
    else
        moveResult(from, target);
}
