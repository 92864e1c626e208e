/*
 * Runs game scripts and passes on their errors. init() stores the text, makes an interpreter and,
 * unless the config turns these steps off, defines the preset names and runs the script. execute()
 * compiles through parse(), enters the script in `running()` and `instances`, and hands the code
 * to the interpreter; destroy() takes these entries back. Errors in call() go through
 * reportError() and report() to the hook `error`, while those of parse() and execute() reach the
 * caller.
 */
#include "hscript/Iris.h"

#include "core/Log.h"
#include "hscript/ScriptCode.h"
#include "hscript/ScriptError.h"
#include "hscript/ScriptMachine.h"

#include <algorithm>

namespace {
// The cache of compiled code is emptied at this size, because a script may generate new code again and again.
constexpr std::size_t mostCompiled = 100;

Iris::Hook logger(ErrorSeverity severity) {
    return [severity](std::string text, Record position) { Iris::logLevel(severity, text, position); };
}

// All running scripts. `instances` has only one script for each name.
std::vector<Iris*>& running() {
    // Never deleted, so that a script which is deleted while the program exits can still remove
    // itself.
    static auto& scripts = *new std::vector<Iris*>;
    return scripts;
}
}

Map Iris::instances;
Iris::Hook Iris::warn = logger(ErrorSeverity::WARN);
Iris::Hook Iris::error = logger(ErrorSeverity::ERROR);
Iris::Hook Iris::fatal = logger(ErrorSeverity::FATAL);

template<> const Class& enumTable<ErrorSeverity>() {
    static const Class& table =
        defineEnum<ErrorSeverity>("hscript.ErrorSeverity", {{"NONE", ErrorSeverity::NONE},
                                                            {"WARN", ErrorSeverity::WARN},
                                                            {"ERROR", ErrorSeverity::ERROR},
                                                            {"FATAL", ErrorSeverity::FATAL}});
    return table;
}

const Class& Iris::classTable() {
    static const Class& table = define<Iris, Object>("hscript.Iris")
                                    .constructor<std::string, Record>({"", nullptr})
                                    .field("scriptCode", &Iris::scriptCode)
                                    .field("name", &Iris::name)
                                    .field("interp", &Iris::interp)
                                    .method("parse", &Iris::parse, {false})
                                    .method("execute", &Iris::execute)
                                    .method("preset", &Iris::preset)
                                    .method("exists", &Iris::exists)
                                    .method("get", &Iris::get)
                                    .method("set", &Iris::set, {true})
                                    .method("call", &Iris::call, {nullptr})
                                    .method("destroy", &Iris::destroy)
                                    .statics("instances", &Iris::instances)
                                    .statics("warn", &Iris::warn)
                                    .statics("error", &Iris::error)
                                    .statics("fatal", &Iris::fatal)
                                    .staticMethod("logLevel", &Iris::logLevel);
    return table;
}

void Iris::init(std::string text, Record config) {
    const auto option = [&](std::string_view name, bool otherwise) {
        return config && config.has(name) ? config.get(name).toBool() : otherwise;
    };
    scriptCode = std::move(text);
    interp = make<Interp>();
    if (config) {
        name = config.get("name").to<std::string>();
        blocklist_ = config.get("localBlocklist").to<List<std::string>>();
    }
    // The preset comes first, because the script's own code may use these names as soon as it
    // runs.
    if (option("autoPreset", true)) preset();
    if (option("autoRun", true)) execute();
}

// Scripts may be deleted without a call to destroy(), and running() must not keep a pointer to them.
Iris::~Iris() { std::erase(running(), this); }

void Iris::destroy() {
    // `instances` may hold the last reference, and changing its entry would then delete the script
    // in the middle of this method.
    const Ref<Iris> held = this;
    std::erase(running(), this);
    // The entry may already belong to another script of the same name, which then keeps it.
    // Otherwise the earliest remaining one takes over: if A and then B ran as `x`, destroying B
    // gives the entry back to A.
    if (instances.get(name) == Value(this)) {
        const auto other = std::ranges::find(running(), name, &Iris::name);
        if (other == running().end())
            instances.remove(name);
        else
            instances.set(name, Value(*other));
    }
    // The member is emptied first, so whatever runs while the interpreter ends finds none, and
    // get() and call() return null.
    if (const Ref<Interp> ending = std::exchange(interp, nullptr)) ending->destroy();
    program_ = nullptr;
    compiled_.clear();
}

void Iris::parse(bool force) {
    if (program_ && !force) return;
    // If compiling throws, no old program is left to run, and the null entry in the cache makes
    // the next attempt compile again.
    program_ = nullptr;
    // Must happen before the reference into the map is taken, because clearing would invalidate
    // it.
    if (compiled_.size() >= mostCompiled) compiled_.clear();
    std::shared_ptr<ScriptProgram>& known = compiled_[scriptCode];
    if (!known)
        known = compileScript(std::string(linesBefore(), '\n') + scriptCode, name.empty() ? "hscript" : name);
    program_ = known;
}

Value Iris::execute() {
    // Keeps a program that is already there, so a changed `scriptCode` only counts after
    // parse(true).
    parse();
    if (std::ranges::find(running(), this) == running().end()) running().push_back(this);
    instances.set(name, Value(this));
    // Keeps the interpreter alive if the script destroys itself while it runs. The blocklist is
    // passed on at each run, because `interp` may have been replaced since init().
    const Ref<Interp> used = interp;
    used->blocklist = blocklist_;
    return used->execute(program_);
}

void Iris::preset() {
    for (const char* name : {"Std", "StringTools", "Math"}) set(name, Value(Class::resolve(name)));
}

bool Iris::exists(const std::string& name) const { return interp && interp->variables.exists(name); }

Value Iris::get(const std::string& name) const { return interp ? interp->variables.get(name) : Value(); }

void Iris::set(const std::string& name, const Value& value, bool allowOverride) {
    if (interp && (allowOverride || !interp->variables.exists(name))) interp->variables.set(name, value);
}

Ref<IrisCall> Iris::call(const std::string& function, const List<Value>& arguments) {
    if (!interp) return nullptr;
    // The called function may destroy this script, too.
    const Ref<Interp> used = interp;
    try {
        const Value called = get(function);
        if (!called.isFunction()) throw ScriptError(Value("Invalid call: " + function), name, 0);
        const std::vector<Value> given =
            arguments ? std::vector<Value>(arguments.begin(), arguments.end()) : std::vector<Value>();
        return make<IrisCall>(function, called, ScriptMachine::call(called, given));
    } catch (const std::exception& thrown) {
        reportError(thrown, name);
        return nullptr;
    }
}

void Iris::logLevel(ErrorSeverity severity, const std::string& text, const Record&) {
    switch (severity) {
    case ErrorSeverity::NONE: return traceLine(text);
    case ErrorSeverity::WARN: return traceWarning(text);
    case ErrorSeverity::ERROR:
    case ErrorSeverity::FATAL: return traceError(text);
    }
}

void Iris::report(const Hook& hook, const std::string& message, const std::string& file, int line) {
    const std::string text = ScriptError::withPosition(message, file, line);
    // The hook may be a function of a script that fails, too. Print its error instead of calling the hook
    // again.
    static bool isReporting = false;
    // Without a hook, the exchange is skipped and the flag stays false. A nested call returns
    // before it has a guard, so only the outer call resets the flag.
    if (!hook || std::exchange(isReporting, true)) return traceError(text);
    const struct Guard {
        ~Guard() { isReporting = false; }
    } guard;
    hook(text, Record{{"fileName", file}, {"lineNumber", line}});
}

void Iris::reportError(const std::exception& thrown, const std::string& file) {
    if (auto* own = dynamic_cast<const ScriptError*>(&thrown))
        report(error, own->message(), own->file, own->line);
    else
        report(error, thrown.what(), file, 0);
}
