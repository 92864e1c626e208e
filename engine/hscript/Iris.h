// A script as the game handles it: its text, its interpreter, and the hooks that receive its errors.
#pragma once

#include "core/core.h"
#include "hscript/Interp.h"
#include "hscript/IrisCall.h"

#include <memory>

enum class ErrorSeverity { NONE, WARN, ERROR, FATAL };
template<> const Class& enumTable<ErrorSeverity>();

class Iris : public Object {
public:
    static const Class& classTable();
    // `config` may contain `name`, `autoRun`, `autoPreset` and `localBlocklist` (names of classes that the
    // script can't import).
    void init(std::string text = "", Record config = nullptr);
    ~Iris() override;
    virtual void destroy();

    // parse() compiles the script, and execute() runs it. Both throw errors. Compiled code is cached by its
    // text.
    void parse(bool force = false);
    Value execute();
    // Defines the names that are available to every script.
    virtual void preset();

    bool exists(const std::string& name) const;
    Value get(const std::string& name) const;
    void set(const std::string& name, const Value& value, bool allowOverride = true);
    // Calls a function of the script. An error isn't thrown, but goes to the hook `error`, and the result is
    // null.
    Ref<IrisCall> call(const std::string& name, const List<Value>& arguments = nullptr);

    std::string scriptCode;
    std::string name;
    Ref<Interp> interp; // may be replaced before the script runs

    // The running scripts by name.
    static Map instances;

    // A hook receives two values: the message, which starts with file and line, and a record with `fileName`
    // and `lineNumber`.
    using Hook = Function<void(std::string, Record)>;
    static Hook warn, error, fatal;
    static void logLevel(ErrorSeverity severity, const std::string& text, const Record& position);
    static void report(const Hook& hook, const std::string& message, const std::string& file, int line);
    // Reports an error that a script didn't catch. `file` is only shown if the error doesn't know its own
    // file.
    static void reportError(const std::exception& error, const std::string& file = "");

protected:
    // Number of lines before the script if it is part of a larger file, so that errors show the right line.
    virtual std::size_t linesBefore() const { return 0; }

private:
    std::shared_ptr<ScriptProgram> program_;
    std::unordered_map<std::string, std::shared_ptr<ScriptProgram>> compiled_; // by text
    List<std::string> blocklist_;
};
