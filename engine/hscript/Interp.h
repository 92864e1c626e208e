// Holds the globals of a script and runs its code.
#pragma once

#include "core/core.h"

#include <memory>

class Interp;
struct ScriptProgram;

// Links a ScriptCell into its interpreter's list of cells.
struct ScriptCellLink {
    ScriptCellLink() = default;
    ScriptCellLink(const ScriptCellLink&) = delete;
    ~ScriptCellLink() {
        before->after = after;
        after->before = before;
    }
    ScriptCellLink *before = this, *after = this;
};

// A global name of a script. A variable, set by the script or the game, hides an import of the same name.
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
    // A copy, in the order in which the names were first used.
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

    // Returns the value of a global name, or throws "Unknown variable: …". Derived classes can provide more
    // names. Running code finds variables and imports by itself. It calls this only for other names, and only
    // if owner() is null.
    virtual Value resolve(const std::string& name);
    // The object whose members the script can read by their name alone, if there is no variable or import of
    // that name. Null when there is no such object.
    virtual const Value* owner() const { return nullptr; }

    // Runs the top level of the program and returns its last value.
    Value execute(std::shared_ptr<ScriptProgram> program);
    // Removes all variables and imports as soon as no code of the script is running. From then on, the
    // script's functions return null.
    void destroy();
    bool isEnded() const { return isEnded_; }

    // A copy of the local variables in the running function.
    Map locals() const;
    ScriptNames variables{this, &ScriptGlobal::variable};
    ScriptNames imports{this, &ScriptGlobal::import};
    bool showPosOnLog = true;    // whether `trace` prints file and line
    List<std::string> blocklist; // classes that can't be imported

    // Finds a global name, or adds it. The reference stays valid.
    ScriptGlobal& global(const std::string& name);

protected:
    // The variable or else the import with this name, or null.
    const Value* find(const std::string& name) const;
    // Called after destroy(), as soon as no code of the script is running.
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
    std::vector<const Class*> usingClasses_; // classes named with `using`
    ScriptCellLink cells_;                   // start of the circular list of cells
    int running_ = 0;
    bool isDestroyed_ = false, isEnded_ = false;
};
