/*
 * Keeps the global names of a script and controls how long they and its captured variables live.
 * Each name has one ScriptGlobal with two bindings, variable and import; `variables` and `imports`
 * are two views of the same entries, each using one binding. execute() hands a program to
 * ScriptMachine, whose code works on these globals. destroy() leads to end(), at once or when the
 * running code is done, and end() empties everything that the script holds. Entries are never
 * erased, because references and the keys of `byName_` point into them.
 */
#include "hscript/Interp.h"

#include "core/Log.h"
#include "hscript/Iris.h"
#include "hscript/ScriptCode.h"
#include "hscript/ScriptFunction.h"
#include "hscript/ScriptMachine.h"

namespace {
class Trace final : public Callable {
public:
    explicit Trace(Interp* interp) : interp_(interp) {}
    Value call(std::span<const Value> arguments) override {
        const ScriptMachine::Position position = ScriptMachine::position();
        std::string line;
        const Ref<Interp> interp = interp_.lock();
        if (interp && interp->showPosOnLog) line = position.file + ":" + std::to_string(position.line) + ": ";
        for (const Value& argument : arguments)
            line += (&argument == arguments.data() ? "" : ", ") + argument.toText();
        traceLine(line);
        return {};
    }

private:
    // Weak because the interpreter's imports hold this object; a counted reference back would keep
    // both alive forever.
    const Weak<Interp> interp_;
};
}

const Class& ScriptNames::classTable() {
    static const Class& table =
        define<ScriptNames, Object>("hscript.Names")
            .method("exists", &ScriptNames::exists)
            .method("get", &ScriptNames::get)
            .method("set", &ScriptNames::set)
            .method("remove", &ScriptNames::remove)
            .method("clear", &ScriptNames::clear)
            .method(
                "keys", +[](ScriptNames& self) { return Value(self.toMap()).call("keys"); })
            .method(
                "keyValueIterator",
                +[](ScriptNames& self) { return Value(self.toMap()).call("keyValueIterator"); });
    return table;
}

ScriptNames::ScriptNames(Interp* owner, ScriptGlobal::Binding ScriptGlobal::*binding)
    : Object(owner), interp_(*owner), binding_(binding) {}

bool ScriptNames::exists(const std::string& name) const {
    const auto found = interp_.byName_.find(name);
    return found != interp_.byName_.end() && (found->second->*binding_).isSet;
}

Value ScriptNames::get(const std::string& name) const {
    const auto found = interp_.byName_.find(name);
    // An unset binding must hold a null value, as this doesn't look at `isSet`. Only exists()
    // tells a name that is set to null from one that isn't set.
    return found != interp_.byName_.end() ? (found->second->*binding_).value : Value();
}

void ScriptNames::set(const std::string& name, const Value& value) {
    ScriptGlobal& global = interp_.global(name);
    // The flag belongs to the name and not to one binding, so setting an import clears it as well.
    global.isFinal = false;
    global.*binding_ = {value, true};
}

bool ScriptNames::remove(const std::string& name) {
    if (!exists(name)) return false;
    ScriptGlobal::Binding& binding = interp_.global(name).*binding_;
    // Only this binding is emptied. The entry stays for the other binding and for references that
    // were handed out by global().
    binding.isSet = false;
    binding.value = Value();
    return true;
}

void ScriptNames::clear() {
    for (ScriptGlobal& global : interp_.globals_) remove(global.name);
}

Map ScriptNames::toMap() const {
    Map map;
    for (const ScriptGlobal& global : interp_.globals_)
        if ((global.*binding_).isSet) map.set(global.name, (global.*binding_).value);
    return map;
}

const Class& Interp::classTable() {
    static const Class& table = define<Interp, Object>("hscript.Interp")
                                    .constructor<>()
                                    .property("locals", &Interp::locals)
                                    .readOnly("variables", &Interp::variables)
                                    .readOnly("imports", &Interp::imports)
                                    .field("showPosOnLog", &Interp::showPosOnLog)
                                    .method("resolve", &Interp::resolve);
    return table;
}

// These calls need `globals_` and `byName_`, which are declared after `imports`; by the time the
// body runs, all members exist.
Interp::Interp() {
    imports.set("trace", Value(static_cast<const Object*>(new Trace(this))));
    imports.set("Map", Value(&Class::ofKind(ValueKind::Map)));
}

// The deque keeps its elements in place as it grows, and the map's key is a view of the entry's
// own name, not of the argument. So `name` must not change in an entry. The class lookup happens
// only when an entry is made: once such an import is removed, it stays away until it is set again.
ScriptGlobal& Interp::global(const std::string& name) {
    const auto found = byName_.find(name);
    if (found != byName_.end()) return *found->second;
    ScriptGlobal& made = globals_.emplace_back();
    made.name = name;
    byName_.emplace(made.name, &made);
    // Classes without a package, such as String, Date and Reflect, need no import.
    if (const Class* table = Class::resolve(name)) made.import = {Value(table), true};
    return made;
}

Map Interp::locals() const { return ScriptMachine::locals(*this); }

// The pointer leads into the entry itself, so a later change of the binding shows through it.
const Value* Interp::find(const std::string& name) const {
    const auto found = byName_.find(name);
    if (found == byName_.end()) return nullptr;
    const ScriptGlobal& global = *found->second;
    return global.variable.isSet ? &global.variable.value
           : global.import.isSet ? &global.import.value
                                 : nullptr;
}

Value Interp::resolve(const std::string& name) {
    if (const Value* known = find(name)) return *known;
    throw Error("Unknown variable: " + name);
}

Value Interp::execute(std::shared_ptr<ScriptProgram> program) {
    // Tests for the end and not for destroy(): while code of a destroyed script is still running,
    // it can still execute more.
    if (isEnded_) throw Error("The script has ended");
    // Taken before the program is moved into the link, which leaves `program` null.
    ScriptCode& main = *program->main;
    const Ref<ScriptFunction> function = new ScriptFunction(main, new ScriptLink(this, std::move(program)));
    return ScriptMachine::run(*function, {});
}

void Interp::destroy() {
    isDestroyed_ = true;
    if (running_ == 0) end();
}

Interp::~Interp() { emptyCells(); }

// Breaks cycles such as a closure stored in a variable that it captures. Clearing a value can
// destroy other cells and so change the list, which is why each round starts again at the first
// cell. With A and B in the list, the first round leaves only B linked, and A points to itself, so
// that its destructor touches no neighbour.
void Interp::emptyCells() {
    while (cells_.after != &cells_) {
        auto* cell = static_cast<ScriptCell*>(cells_.after);
        // The cell's value may own the last other reference to the cell, so this one keeps it
        // alive until the value is cleared.
        const Ref<ScriptCell> held = cell;
        cells_.after = cell->after;
        cell->after->before = &cells_;
        cell->before = cell->after = cell;
        cell->value = Value();
    }
}

void Interp::end() {
    // Set first, so that execute() already refuses while the values are being released.
    isEnded_ = true;
    emptyCells();
    variables.clear();
    imports.clear();
}

// Binds a class or a static member under its last name or the alias. The path is tried as a class,
// then as a class with its file name left out, then as a static member of the class before the
// last dot. A blocked class ends in the same warning as an unknown one.
void Interp::import(const std::string& path, const Value& alias) {
    const std::size_t dot = path.rfind('.');
    // Without a dot, npos + 1 wraps to 0 and the name is the whole path.
    const std::string name = path.substr(dot + 1);
    const std::string package = dot == path.npos ? "" : path.substr(0, dot);
    const auto isBlocked = [&](const std::string& name) { return blocklist && blocklist.contains(name); };
    if (name == "*") {
        // `*` after a class imports its static members; after a package, the classes directly in
        // it. For "a.b", the last dot of "a.b.C" is at 3, the package's length, while "a.b.c.D"
        // has it at 5 and is passed over.
        if (const Class* table = Class::resolve(package))
            for (const Class::Member& member : table->statics()) import(package + "." + member.name, {});
        else
            for (const Class* each : Class::all())
                if (each->name().rfind('.') == package.size() && each->name().starts_with(package))
                    import(each->name(), {});
        return;
    }
    const std::string bound = alias.isNull() ? name : alias.asText();
    // `a.b.File.Name` is the class `a.b.Name`, or the static member `Name` of the class `a.b.File`.
    const std::size_t outer = package.rfind('.');
    // For "a.b.File.Name", `outer` is 3, and "a.b." + "Name" gives "a.b.Name".
    const std::string withoutFile = outer == package.npos ? name : package.substr(0, outer + 1) + name;
    const Class* table = Class::resolve(path);
    if (!table && !package.empty()) table = Class::resolve(withoutFile);
    const Class* holder = table ? nullptr : Class::resolve(package);
    // Compares the name of the class that was found, so the block holds for either way of writing
    // the path.
    if (table && !isBlocked(table->name())) {
        imports.set(bound, Value(table));
    } else if (holder && holder->findStatic(name) && !isBlocked(package)) {
        // Binds the value that the member has now; assigning to the static member later doesn't
        // change the import.
        imports.set(bound, Value(holder).get(name));
    } else {
        const ScriptMachine::Position position = ScriptMachine::position();
        Iris::report(Iris::warn, "Class not found: " + path, position.file, position.line);
    }
}

void Interp::useClass(const std::string& path) {
    import(path, {});
    // import() returns nothing, so the class is read back under the last part of the path. Static
    // members that aren't classes are not added.
    const Value bound = imports.get(path.substr(path.rfind('.') + 1));
    if (bound.isClass()) usingClasses_.push_back(static_cast<const Class*>(bound.held()));
}

// The enum becomes a variable and hides an import of the same name. Its constructors become
// imports, so a variable of the script can hide them.
void Interp::declareEnum(const Class& table) {
    ScriptGlobal& place = global(table.name());
    place.variable = {Value(&table), true};
    place.isFinal = false;
    for (const Class::Member& constructor : table.statics())
        imports.set(constructor.name, Value(&table).get(constructor.name));
}
