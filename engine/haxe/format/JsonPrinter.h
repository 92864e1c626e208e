// Writes values as JSON. Derived classes can change the format.
#pragma once

#include "core/core.h"

class JsonPrinter : public Object {
public:
    static const Class& classTable();
    void init(Function<Value(Value, Value)> replacer = nullptr, const std::string& indent = "");

    std::string buf;
    Function<Value(Value, Value)> replacer; // applied to (key, value) before the value is written
    std::string indent;
    bool pretty = false;
    int nind = 0; // the current nesting depth

    virtual void write(const Value& key, const Value& value);
    virtual void fieldsString(const Value& value, const List<std::string>& fields);
    void classString(const Value& object);
    void quote(const std::string& text);

protected:
    virtual void writeList(const ListBase& list);
    virtual void writeMap(const Record& entries, const List<std::string>& fields);
    void breakLine();
    // Starts a deeper level. Throws if the text would be nested too deeply for the JSON parser to read it.
    void enter();
    void leave() { --nind; }

    // Marks a list, record, map or object while it is being written. Throws if it is already marked, because
    // it then contains itself.
    class Inside {
    public:
        Inside(JsonPrinter& printer, const Value& container);
        ~Inside() { printer_.open_.pop_back(); }
        Inside(const Inside&) = delete;

    private:
        JsonPrinter& printer_;
    };

private:
    std::vector<const Object*> open_;
};

// Returns the value as JSON, on one line. With `indent`, each member is on its own line and indented by this
// text.
std::string jsonText(const Value& value, std::string_view indent = "");
