// Writes values as JSON. Printers with a layout of their own derive from it.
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
    int nind = 0;

    virtual void write(const Value& key, const Value& value);
    virtual void fieldsString(const Value& value, const List<std::string>& fields);
    void classString(const Value& object);
    void quote(const std::string& text);

protected:
    virtual void writeList(const ListBase& list);
    virtual void writeMap(const Record& entries, const List<std::string>& fields);
    void breakLine();
    // One level further in. Throws past the depth that can be read again.
    void enter();
    void leave() { --nind; }

    // Around the writing of a container: throws when it is inside itself.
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

// In one line, or with `indent` one member a line, nested by that unit.
std::string jsonText(const Value& value, std::string_view indent = "");
