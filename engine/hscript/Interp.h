// Holds the globals of a script and runs its code.
#pragma once

#include "core/core.h"

#include <memory>

class Interp;
struct ScriptProgram;

// Place in the list of a script's cells.
struct ScriptCellLink {
    ScriptCellLink() = default;
    ScriptCellLink(const ScriptCellLink&) = delete;
    ~ScriptCellLink() {
        before->after = after;
        after->before = before;
    }
    ScriptCellLink *before = this, *after = this;
};

// A global name. What the script or the game set under it goes before what was imported.
struct ScriptGlobal {
    struct Binding {
        Value value;
        bool isSet = false;
    };
    std::string name;
    Binding variable, import;
    bool isFinal = false;
};

// The variables or the imports of an interpreter, as a map by name.
class ScriptNames final : public Object {
public:
    static const Class& classTable();
    ScriptNames(Interp* owner, ScriptGlobal::Binding ScriptGlobal::*binding);

    bool exists(const std::string& name) const;
    Value get(const std::string& name) const;
    void set(const std::string& name, const Value& value);
    bool remove(const std::string& name);
    void clear();
    // A copy, in the order in which the names first came.
    Map toMap() const;

protected:
    const Class& partClass() const override { return classTable(); }

private:
    Interp& interp_;
    ScriptGlobal::Binding ScriptGlobal::*const binding_;
};

class Interp : public Object {
public:
    static const Class& classTable();
    Interp();
    ~Interp() override;
    void init() {}

    // The value of a global name; throws "Unknown variable: …" when nothing is known under it. Code that runs
    // asks only for names that are neither variables nor imports.
    virtual Value resolve(const std::string& name);
    // The object whose members code reads by their bare names, last of all; null when there is none.
    virtual const Value* owner() const { return nullptr; }

    // Runs the program's top level and gives its last value.
    Value execute(std::shared_ptr<ScriptProgram> program);
    // Forgets all names, as soon as no code runs in it any more. Its functions then answer null.
    void destroy();
    bool isEnded() const { return isEnded_; }

    // A copy of the local variables around the code that asks.
    Map locals() const;
    ScriptNames variables{this, &ScriptGlobal::variable};
    ScriptNames imports{this, &ScriptGlobal::import};
    bool showPosOnLog = true;    // whether `trace` names file and line
    List<std::string> blocklist; // classes that can't be imported

    // The place of a name, which stays where it is.
    ScriptGlobal& global(const std::string& name);

protected:
    // What is set or imported under the name, else null.
    const Value* find(const std::string& name) const;
    // Once it was destroyed and no code runs any more.
    virtual void end();

private:
    friend class ScriptMachine;
    friend class ScriptNames;
    void import(const std::string& path, const Value& alias);
    void useClass(const std::string& path);
    void declareEnum(const Class& table);
    void emptyCells();

    std::deque<ScriptGlobal> globals_;
    std::unordered_map<std::string_view, ScriptGlobal*> byName_;
    std::vector<const Class*> used_; // by `using`
    ScriptCellLink cells_;           // a circle
    int running_ = 0;
    bool isDestroyed_ = false, isEnded_ = false;
};
