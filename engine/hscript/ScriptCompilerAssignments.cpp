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
    const Spot spot = open(place, right);
    const int result = reserve();
    if (node->operation == Node::None) {
        // If the right side is a local variable, write from its register instead of copying it first.
        const int from = isRegister(right) ? operand(right) : (value(right, result), result);
        write(spot, from);
        if (target >= 0) reread(spot, from, target);
        return;
    }
    read(spot, result);
    int done = -1;
    if (node->operation == Node::Default) {
        done = jump(Op::JumpUnlessNull, result);
        value(right, result);
    } else {
        calculate(node->operation, result, result, right);
    }
    write(spot, result);
    if (done >= 0) land(done);
    if (target >= 0) emit({Op::Move, target, result});
}

void ScriptCompiler::assignLocal(const Node* node, int target) {
    const Node* place = node->parts[0];
    const Node* right = node->parts[1];
    const ScriptVariable* variable = place->variables[0];
    const bool isDirect = isRegister(place);
    if (node->operation == Node::None) {
        const int result = isDirect && !writesEarly(right) ? variable->place : reserve();
        value(right, result);
        writeLocal(variable, result);
        finish(result, target);
        return;
    }
    const int result = isDirect ? variable->place : reserve();
    if (!isDirect) value(place, result);
    if (node->operation == Node::Default) {
        const int done = jump(Op::JumpUnlessNull, result);
        const int other = reserve();
        value(right, other);
        emit({Op::Move, result, other});
        land(done);
    } else {
        calculate(node->operation, result, operand(place, right), right);
    }
    writeLocal(variable, result);
    finish(result, target);
}

void ScriptCompiler::finish(int result, int target) {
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
        if (!givesOld) finish(variable, target);
        return;
    }
    const int result = reserve();
    if (place->kind == Node::Local) {
        value(place, result);
        if (givesOld) emit({Op::Move, target, result});
        emit({code, result, result, one});
        writeLocal(place->variables[0], result);
    } else {
        const Spot spot = open(place, nullptr);
        read(spot, result);
        if (givesOld) emit({Op::Move, target, result});
        emit({code, result, result, one});
        write(spot, result);
    }
    if (!givesOld) finish(result, target);
}

ScriptCompiler::Spot ScriptCompiler::open(const Node* node, const Node* later) {
    if (node->kind == Node::Global) return {node, 0, global(node->text)};
    if (node->kind == Node::Index) {
        // The right side runs before the object and index are used. Copy them if the right side may change
        // the variables that they come from.
        const bool changes = (later && later->assigns) || node->parts[1]->assigns;
        const int object = changes ? copied(node->parts[0]) : operand(node->parts[0]);
        return {node, object, later && later->assigns ? copied(node->parts[1]) : operand(node->parts[1])};
    }
    const int object = operand(node->parts[0], later);
    if (node->kind == Node::SafeField) chains_.back()->push_back(jump(Op::JumpIfNull, object));
    return {node, object, site(node->text, node->parts[0])};
}

void ScriptCompiler::read(const Spot& spot, int target) {
    if (spot.node->kind == Node::Global)
        emit({Op::GetGlobal, target, spot.index});
    else if (spot.node->kind == Node::Index)
        emit({Op::GetIndex, target, spot.object, spot.index});
    else
        emit({Op::GetField, target, spot.object, spot.index});
}

void ScriptCompiler::write(const Spot& spot, int from) {
    if (spot.node->kind == Node::Global)
        emit({Op::SetGlobal, from, spot.index});
    else if (spot.node->kind == Node::Index)
        emit({Op::SetIndex, spot.object, spot.index, from});
    else
        emit({Op::SetField, spot.object, from, spot.index});
}

// Puts the value of an assignment into `target`. Reads a member again, because its setter may have changed
// the value.
void ScriptCompiler::reread(const Spot& spot, int from, int target) {
    if (spot.node->kind == Node::Field || spot.node->kind == Node::SafeField)
        read(spot, target);
    else
        finish(from, target);
}
