#include "hscript/ScriptCompiler.h"

#include <algorithm>

namespace {
using Node = ScriptNode;

// At most this many parts of a text are joined in one step, so that a long text doesn't need a register for
// each part.
constexpr int mostJoined = 50;

bool isText(const Node* node) {
    for (; node->kind == Node::Binary && node->operation == Node::Add; node = node->parts[0])
        if (isText(node->parts[1])) return true;
    return node->kind == Node::Template || (node->kind == Node::Constant && node->value.isText());
}

// Collects the parts of a text that is joined with + or written with $, so that the text is built in one
// step.
void joined(const Node* node, std::vector<const Node*>& parts) {
    if (node->kind == Node::Template) {
        parts.insert(parts.end(), node->parts.begin(), node->parts.end());
        return;
    }
    // `1 + 2 + "a"` is "3a", so a sum to the left of the first text stays one part.
    const bool isSum = node->kind == Node::Binary && node->operation == Node::Add;
    if (isSum && (isText(node->parts[0]) || isText(node->parts[1]))) {
        joined(node->parts[0], parts);
        if (isText(node->parts[1]))
            joined(node->parts[1], parts);
        else
            parts.push_back(node->parts[1]);
        return;
    }
    parts.push_back(node);
}

// Whether running the node may change an object that is also used elsewhere.
bool mayChange(const Node* node) {
    if (!node) return false;
    if (node->kind == Node::Call || node->kind == Node::New || node->kind == Node::Assign ||
        node->kind == Node::Increment)
        return true;
    return std::ranges::any_of(node->parts, &mayChange);
}
}

void ScriptCompiler::binary(const Node* node, int target) {
    if (node->operation >= Node::Equal) return booleanValue(node, target);
    if (node->operation == Node::Add && isText(node)) return join(node, target);
    calculate(node->operation, target, operand(node->parts[0], node->parts[1]), node->parts[1]);
}

void ScriptCompiler::calculate(Node::Operation operation, int target, int left, const Node* right) {
    const auto code = Op::Code(Op::Add + (operation - Node::Add));
    const bool hasConstant = operation <= Node::Modulo && right->kind == Node::Constant;
    if (hasConstant)
        emit({Op::Code(code - Op::Add + Op::AddConstant), target, left, constant(right->value)});
    else
        emit({code, target, left, operand(right)});
}

void ScriptCompiler::join(const Node* node, int target) {
    std::vector<const Node*> parts;
    joined(node, parts);
    int first = -1;
    int count = 0;
    bool holdsValues = false;
    for (const Node* part : parts) {
        // If this part may change an earlier one, such as a list, join the earlier parts first. The text then
        // shows the list as it was before the change.
        if (count == mostJoined || (holdsValues && mayChange(part))) {
            emit({Op::Join, first, first, count});
            top_ = first + 1;
            count = 1;
            holdsValues = false;
        }
        const int place = newRegister();
        if (count++ == 0) first = place;
        value(part, place);
        holdsValues |= part->kind != Node::Constant;
    }
    emit({Op::Join, target, std::max(first, 0), count});
}

void ScriptCompiler::booleanValue(const Node* node, int target) {
    Jumps no;
    jumpWhen(node, false, no);
    emit({Op::Constant, target, constant(true)});
    const int done = jump();
    patchToHere(no);
    emit({Op::Constant, target, constant(false)});
    patchToHere(done);
}

void ScriptCompiler::jumpWhen(const Node* node, bool wanted, Jumps& jumps) {
    const Line line(*this, node->line);
    const Temporaries temporaries(*this);
    if (node->kind == Node::Unary && node->operation == Node::Not)
        return jumpWhen(node->parts[0], !wanted, jumps);
    if (node->kind == Node::And || node->kind == Node::Or) {
        // The value of the left side that decides the result: true for ||, false for &&.
        const bool settles = node->kind == Node::Or;
        if (settles == wanted) {
            jumpWhen(node->parts[0], wanted, jumps);
            return jumpWhen(node->parts[1], wanted, jumps);
        }
        Jumps settled;
        jumpWhen(node->parts[0], settles, settled);
        jumpWhen(node->parts[1], wanted, jumps);
        return patchToHere(settled);
    }
    if (node->kind == Node::Binary && node->operation >= Node::Equal) {
        compare(node, wanted);
    } else if (node->kind == Node::Constant) {
        if (node->value.toBool() != wanted) return;
    } else {
        jumps.push_back(jump(wanted ? Op::JumpIf : Op::JumpUnless, operand(node)));
        return;
    }
    jumps.push_back(jump());
}

void ScriptCompiler::compare(const Node* node, bool wanted) {
    const Node* left = node->parts[0];
    const Node* right = node->parts[1];
    const int first = operand(left, right);
    Node::Operation operation = node->operation;
    if (operation == Node::NotEqual) {
        operation = Node::Equal;
        wanted = !wanted;
    }
    if (right->kind == Node::Constant) {
        const Op::Code code = operation == Node::Equal       ? Op::EqualConstant
                              : operation == Node::Less      ? Op::LessConstant
                              : operation == Node::LessEqual ? Op::LessEqualConstant
                              : operation == Node::Greater   ? Op::GreaterConstant
                                                             : Op::GreaterEqualConstant;
        emit({code, wanted, first, constant(right->value)});
        return;
    }
    const int second = operand(right);
    const bool isSwapped = operation == Node::Greater || operation == Node::GreaterEqual;
    const Op::Code code = operation == Node::Equal                                ? Op::Equal
                          : operation == Node::Less || operation == Node::Greater ? Op::Less
                                                                                  : Op::LessEqual;
    emit({code, wanted, isSwapped ? second : first, isSwapped ? first : second});
}
