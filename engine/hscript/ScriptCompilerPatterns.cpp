#include "hscript/ScriptCompiler.h"

void ScriptCompiler::switchCase(const Node* node, int target) {
    const int subject = copied(node->parts[0]);
    Jumps done;
    for (std::size_t i = 1; i < node->parts.size(); ++i) {
        const Temporaries temporaries(*this);
        const Node* entry = node->parts[i];
        Jumps otherwise;
        match(entry->parts[0], subject, otherwise);
        if (entry->parts[1]) jumpWhen(entry->parts[1], false, otherwise);
        into(entry->parts[2], target);
        done.push_back(jump());
        patchToHere(otherwise);
    }
    if (target >= 0) emit({Op::Null, target});
    patchToHere(done);
}

void ScriptCompiler::match(const Node* pattern, int subject, Jumps& otherwise) {
    const Line line(*this, pattern->line);
    switch (pattern->kind) {
    case Node::AnyPattern: return;
    case Node::BindPattern: {
        ScriptVariable* variable = pattern->variables[0];
        if (variable->place < 0) variable->place = newRegister();
        emit({Op::Move, variable->place, subject});
        return begin(variable);
    }
    case Node::EitherPattern: {
        Jumps matched;
        for (const Node* part : pattern->parts) {
            if (part == pattern->parts.back()) {
                match(part, subject, otherwise);
                break;
            }
            Jumps next;
            match(part, subject, next);
            matched.push_back(jump());
            patchToHere(next);
        }
        return patchToHere(matched);
    }
    case Node::ListPattern:
        emit({Op::IsList, subject, checked(pattern->parts.size())});
        otherwise.push_back(jump());
        return elements(pattern, 0, subject, otherwise);
    case Node::RecordPattern:
        otherwise.push_back(jump(Op::JumpIfNull, subject));
        for (const Node* entry : pattern->parts) {
            const int field = newRegister();
            emit({Op::GetField, field, subject, site(entry->text)});
            match(entry->parts[0], field, otherwise);
        }
        return;
    case Node::EnumPattern: {
        const int found = newRegister();
        if (pattern->parts.size() > 1) {
            emit({Op::EnumArguments, found, subject, constant(std::string(pattern->text))});
            otherwise.push_back(jump(Op::JumpIfNull, found));
            return elements(pattern, 1, found, otherwise);
        }
        // Look for the name in the subject's own enumeration first, and only then among variables and
        // classes.
        emit({Op::Constructor, found, subject, constant(std::string(pattern->text))});
        const int known = jump(Op::JumpUnlessNull, found);
        value(pattern->parts[0], found);
        patchToHere(known);
        emit({Op::Equal, false, subject, found});
        otherwise.push_back(jump());
        return;
    }
    default:
        if (pattern->kind == Node::Constant) {
            emit({Op::EqualConstant, false, subject, constant(pattern->value)});
        } else {
            const int other = copied(pattern);
            emit({Op::Equal, false, subject, other});
        }
        otherwise.push_back(jump());
    }
}

void ScriptCompiler::elements(const Node* pattern, std::size_t first, int list, Jumps& otherwise) {
    for (std::size_t i = first; i < pattern->parts.size(); ++i) {
        if (pattern->parts[i]->kind == Node::AnyPattern) continue;
        const int index = newRegister();
        Op op(Op::Integer, index);
        op.setNumber(int(i - first));
        emit(op);
        emit({Op::GetIndex, index, list, index});
        match(pattern->parts[i], index, otherwise);
    }
}
