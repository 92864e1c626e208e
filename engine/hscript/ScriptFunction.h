// A function of a script, and the variables that it has captured.
#pragma once

#include "core/Function.h"
#include "hscript/Interp.h"
#include "hscript/ScriptCode.h"

// A compiled program together with the interpreter that runs it.
class ScriptLink final : public Object {
public:
    ScriptLink(Ref<Interp> interp, std::shared_ptr<ScriptProgram> program);
    ~ScriptLink() override;

    const Ref<Interp> interp;
    const std::shared_ptr<ScriptProgram> program;
    std::vector<ScriptGlobal*> globals; // in the order of program->globals
    std::vector<ScriptSite> members;    // for each global, the member of this name in Interp::owner()
};

// A variable that several functions share. The interpreter keeps a list of all its cells and empties them
// when the script ends. Otherwise functions that refer to each other through cells would never be deleted.
class ScriptCell final : public Object, public ScriptCellLink {
public:
    ScriptCell(Value value, ScriptCellLink& first) : value(std::move(value)) {
        setFreedAtOnce();
        before = &first;
        after = first.after;
        before->after = after->before = this;
    }
    Value value;
};

class ScriptFunction final : public Callable {
public:
    ScriptFunction(ScriptCode& code, Ref<ScriptLink> link) : code(code), link(std::move(link)) {}
    // When the engine calls the function, errors are reported and the result is null. When a script calls it
    // through a method such as a list's `sort`, errors are thrown to that script.
    Value call(std::span<const Value> arguments) override;
    bool isAlive() const override { return !link->interp->isEnded(); }

    ScriptCode& code;
    const Ref<ScriptLink> link;
    std::vector<Ref<ScriptCell>> captures;
};
