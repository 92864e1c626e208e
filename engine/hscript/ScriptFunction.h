// A function of a script, with the cells of the variables around it.
#pragma once

#include "core/Function.h"
#include "hscript/Interp.h"
#include "hscript/ScriptCode.h"

// A program in the interpreter that runs it.
class ScriptLink final : public Object {
public:
    ScriptLink(Ref<Interp> interp, std::shared_ptr<ScriptProgram> program);
    ~ScriptLink() override;

    const Ref<Interp> interp;
    const std::shared_ptr<ScriptProgram> program;
    std::vector<ScriptGlobal*> globals; // in the order of the program's names
    std::vector<ScriptSite> members;    // the same names as members of the interpreter's owner
};

// A variable that functions share. The interpreter knows all of its cells, since functions that hold each
// other through them would outlive it.
class ScriptCell final : public Object, public ScriptCellLink {
public:
    ScriptCell(Value value, ScriptCellLink& first) : value(std::move(value)) {
        freeAtOnce();
        before = &first;
        after = first.after;
        before->after = after->before = this;
    }
    Value value;
};

class ScriptFunction final : public Callable {
public:
    ScriptFunction(ScriptCode& code, Ref<ScriptLink> link) : code(code), link(std::move(link)) {}
    // For the engine: reports an error and answers null. For a script that called through a helper such as a
    // list's `sort`, the error goes on.
    Value call(std::span<const Value> arguments) override;
    bool isAlive() const override { return !link->interp->isEnded(); }

    ScriptCode& code;
    const Ref<ScriptLink> link;
    std::vector<Ref<ScriptCell>> captures;
};
