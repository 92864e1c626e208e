// A script as the game handles it: its text, its interpreter, and the roads on which it reports.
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
    // `config` may hold `name`, `autoRun`, `autoPreset` and `localBlocklist`, names of classes that the
    // script can't import.
    void init(std::string text = "", Record config = nullptr);
    ~Iris() override;
    virtual void destroy();

    // Both throw what is wrong with the script. What was parsed is kept, also for later texts that are the
    // same.
    void parse(bool force = false);
    Value execute();
    // Makes the names known that every script has.
    virtual void preset();

    bool exists(const std::string& name) const;
    Value get(const std::string& name) const;
    void set(const std::string& name, const Value& value, bool allowOverride = true);
    // Null after an error, which goes to the hook below, not to the caller.
    Ref<IrisCall> call(const std::string& name, const List<Value>& arguments = nullptr);

    std::string scriptCode;
    std::string name;
    Ref<Interp> interp; // may be replaced before the script runs

    // Scripts that run, by name.
    static Map instances;

    // Take a text that names file and line, and the position as a record of `fileName` and `lineNumber`.
    using Hook = Function<void(std::string, Record)>;
    static Hook warn, error, fatal;
    static void logLevel(ErrorSeverity severity, const std::string& text, const Record& position);
    static void report(const Hook& hook, const std::string& message, const std::string& file, int line);
    // An error that a script ended with. Most know their file themselves.
    static void reportError(const std::exception& error, const std::string& file = "");

protected:
    // Of the file that the text is a part of, so that errors name the right line.
    virtual std::size_t linesBefore() const { return 0; }

private:
    std::shared_ptr<ScriptProgram> program_;
    std::unordered_map<std::string, std::shared_ptr<ScriptProgram>> compiled_; // by text
    List<std::string> blocklist_;
};
