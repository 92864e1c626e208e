#include "hscript/ScriptCompiler.h"

namespace {
using Node = ScriptNode;

// Whether a comprehension such as `[for (x in list) x => x.name]` gives a map. The last expression of the
// loop's body tells.
bool collectsPairs(const Node* node) {
    while (node) {
        switch (node->kind) {
        case Node::For:
        case Node::While: node = node->parts[1]; break;
        case Node::DoWhile: node = node->parts[0]; break;
        case Node::If: node = node->parts[1]; break;
        case Node::Block: node = node->parts.empty() ? nullptr : node->parts.back(); break;
        default: return node->kind == Node::Arrow;
        }
    }
    return false;
}
}

void ScriptCompiler::loop(const Node* node, int collection) {
    Loop loop;
    loops_.push_back(&loop);
    if (node->kind == Node::For) {
        walk(node, loop, collection);
    } else if (node->kind == Node::While) {
        // The condition comes after the body, so that each round needs only one jump.
        const int first = jump();
        const int start = here();
        round(node->parts[1], collection);
        patchToHere(loop.continues);
        patchToHere(first);
        repeatWhile(node->parts[0], start);
    } else {
        const int start = here();
        round(node->parts[0], collection);
        patchToHere(loop.continues);
        repeatWhile(node->parts[1], start);
    }
    loops_.pop_back();
    patchToHere(loop.breaks);
}

void ScriptCompiler::repeatWhile(const Node* condition, int start) {
    Jumps again;
    jumpWhen(condition, true, again);
    for (const int from : again) patchJump(from, start);
}

void ScriptCompiler::walk(const Node* node, Loop& loop, int collection) {
    const Node* iterable = node->parts[0];
    const bool isRange = iterable->kind == Node::Range;
    const bool isPairs = node->variables.size() == 2;
    const int state = newRegister();
    if (isRange) {
        if (isPairs) fail("A range has no keys");
        value(iterable->parts[0], state);
        value(iterable->parts[1], newRegister());
        emit({Op::Range, state});
    } else {
        value(iterable, state);
        newRegister();
        newRegister();
        emit({Op::Walk, state, isPairs});
    }
    for (ScriptVariable* variable : node->variables) variable->place = newRegister();
    const int first = jump();
    const int start = here();
    for (ScriptVariable* variable : node->variables) begin(variable);
    round(node->parts[1], collection);
    patchToHere(loop.continues);
    patchToHere(first);
    jumpTo(start, isRange ? Op::NextRound : isPairs ? Op::NextPair : Op::NextItem, state);
}

void ScriptCompiler::round(const Node* body, int collection) {
    if (collection >= 0)
        collect(body, collection);
    else
        effect(body);
}

void ScriptCompiler::comprehension(const Node* node, int target) {
    emit({collectsPairs(node) ? Op::Map : Op::List, target});
    collect(node, target);
}

void ScriptCompiler::collect(const Node* node, int collection) {
    const Line line(*this, node->line);
    const Temporaries temporaries(*this);
    switch (node->kind) {
    case Node::For:
    case Node::While:
    case Node::DoWhile: return loop(node, collection);
    case Node::If: {
        Jumps no;
        jumpWhen(node->parts[0], false, no);
        collect(node->parts[1], collection);
        if (!node->parts[2]) return patchToHere(no);
        const int done = jump();
        patchToHere(no);
        collect(node->parts[2], collection);
        return patchToHere(done);
    }
    case Node::Block:
        for (const Node* part : node->parts) {
            if (part->kind == Node::Var || part->kind == Node::LocalFunction)
                declaration(part);
            else if (part == node->parts.back())
                collect(part, collection);
            else
                effect(part);
        }
        return;
    case Node::Break:
    case Node::Continue: return effect(node);
    case Node::Arrow: return put(collection, node);
    default: emit({Op::Append, collection, operand(node), 1});
    }
}
