/*
 * Writes a value as JSON by walking it recursively and appending to `buf`. write() applies the
 * replacer and chooses the format by the kind of the result; lists, records, maps and objects come
 * back to write() for each member. Two guards end the recursion: `open_` holds the containers
 * being written and finds cycles, and `nind` limits the depth. `buf` is only ever appended to, so
 * a second write() on the same printer continues the text.
 */
#include "haxe/format/JsonPrinter.h"

#include "core/Numbers.h"
#include "std/Date.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr int deepestNesting = 512; // the JSON parser has the same limit
}

const Class& JsonPrinter::classTable() {
    static const Class& table = define<JsonPrinter, Object>("haxe.format.JsonPrinter")
                                    .constructor<Function<Value(Value, Value)>, std::string>()
                                    .field("buf", &JsonPrinter::buf)
                                    .field("replacer", &JsonPrinter::replacer)
                                    .field("indent", &JsonPrinter::indent)
                                    .field("pretty", &JsonPrinter::pretty)
                                    .field("nind", &JsonPrinter::nind)
                                    .method("write", &JsonPrinter::write)
                                    .method("fieldsString", &JsonPrinter::fieldsString)
                                    .method("classString", &JsonPrinter::classString)
                                    .method("quote", &JsonPrinter::quote);
    return table;
}

void JsonPrinter::init(Function<Value(Value, Value)> replacer, const std::string& indent) {
    this->replacer = std::move(replacer);
    this->indent = indent;
    pretty = !indent.empty();
}

JsonPrinter::Inside::Inside(JsonPrinter& printer, const Value& container) : printer_(printer) {
    // Only containers that are still open count. A list that holds the same record twice side by
    // side is written normally, since the first mark is gone by then.
    if (std::ranges::find(printer.open_, container.held()) != printer.open_.end())
        throw Error("A value that contains itself can't be written");
    printer.open_.push_back(container.held());
}

void JsonPrinter::enter() {
    // Checked before counting: 512 nested levels pass, and the 513th throws.
    if (nind >= deepestNesting) throw Error("This value is nested too deeply for JSON");
    ++nind;
}

void JsonPrinter::breakLine() {
    if (!pretty) return;
    buf += '\n';
    // At depth 2 with an indent of two spaces, the new line starts with four spaces.
    for (int i = 0; i < nind; ++i) buf += indent;
}

void JsonPrinter::write(const Value& key, const Value& given) {
    // The kind of the replaced value decides the format, and its members are the ones that are
    // visited, not those of `given`.
    const Value value = replacer ? replacer(key, given) : given;
    switch (value.kind()) {
    case Value::Kind::Float:
        // JSON has no notation for NaN or infinity.
        buf += std::isfinite(value.asFloat()) ? numberText(value.asFloat()) : "null";
        break;
    case Value::Kind::Text: quote(value.asText()); break;
    case Value::Kind::Enum: buf += std::to_string(value.toInt()); break;
    // Reached for a function in a list, at the top or from the replacer. Functions that are fields
    // are left out by fieldsString().
    case Value::Kind::Function: buf += "\"<fun>\""; break;
    case Value::Kind::Record: {
        // The mark lasts until the end of this block and so covers all nested writes.
        const Inside inside(*this, value);
        List<std::string> fields;
        for (const Value& name : value.to<Record>().keys()) fields.push(name.asText());
        fieldsString(value, fields);
        break;
    }
    case Value::Kind::Map: {
        const Inside inside(*this, value);
        const Record record;
        // JSON keys must be text, so the entries are copied into a record first. Keys with the
        // same text share one field there.
        value.to<Map>().forEach([&](const Value& k, const Value& v) { record.set(k.toText(), v); });
        List<std::string> fields;
        for (const Value& name : record.keys()) fields.push(name.asText());
        writeMap(record, fields);
        break;
    }
    case Value::Kind::List: {
        const Inside inside(*this, value);
        writeList(static_cast<const ListBase&>(*value.held()));
        break;
    }
    case Value::Kind::Object:
    case Value::Kind::Class: {
        // A date is written as quoted text instead of its fields. It has no members to visit, so
        // it needs no mark.
        if (value.to<Ref<Date>>()) return quote(value.toText());
        const Inside inside(*this, value);
        classString(value);
        break;
    }
    default: buf += value.toText();
    }
}

void JsonPrinter::writeList(const ListBase& list) {
    buf += '[';
    enter();
    for (std::size_t i = 0; i < list.length(); ++i) {
        if (i > 0) buf += ',';
        breakLine();
        // The replacer gets the index as the key, counted from 0.
        write(int(i), list.valueAt(i));
    }
    // The level ends before the line break, so that the closing bracket lines up with the line
    // that opened the list. An empty list stays "[]" even with an indent.
    leave();
    if (list.length() > 0) breakLine();
    buf += ']';
}

void JsonPrinter::writeMap(const Record& entries, const List<std::string>& fields) {
    fieldsString(entries, fields);
}

void JsonPrinter::fieldsString(const Value& value, const List<std::string>& fields) {
    buf += '{';
    enter();
    bool first = true;
    for (const std::string& name : fields) {
        const Value field = value.get(name);
        // Tested before the comma is written, so a skipped field leaves no gap: a function `a` and
        // b=1 give {"b":1}. The replacer isn't asked about such a field.
        if (field.isFunction()) continue;
        if (!first) buf += ',';
        first = false;
        breakLine();
        quote(name);
        buf += pretty ? ": " : ":";
        write(name, field);
    }
    leave();
    // `first` is still true if no field was written, even when `fields` wasn't empty; the result
    // is then "{}".
    if (!first) breakLine();
    buf += '}';
}

void JsonPrinter::classString(const Value& object) {
    List<std::string> fields;
    // A value that isn't an object has no fields to list and becomes "{}".
    if (object.isObject())
        for (const std::string& name : object.held()->getClass().fieldNames()) fields.push(name);
    fieldsString(object, fields);
}

void JsonPrinter::quote(const std::string& text) {
    // The two strings run in parallel: the newline at index 2 of `codes` is written as a backslash
    // and the 'n' at index 2 of `names`. An addition must go into both at the same position.
    static constexpr std::string_view codes = "\"\\\n\r\t\b\f", names = "\"\\nrtbf";
    buf += '"';
    for (const char c : text) {
        const std::size_t known = codes.find(c);
        if (known != codes.npos) {
            buf += '\\';
            buf += names[known];
        } else if (static_cast<unsigned char>(c) < ' ') {
            static constexpr char digits[] = "0123456789abcdef";
            buf += "\\u00";
            buf += digits[c >> 4];
            buf += digits[c & 15];
        } else {
            buf += c;
        }
    }
    buf += '"';
}

std::string jsonText(const Value& value, std::string_view indent) {
    const auto printer = make<JsonPrinter>(nullptr, std::string(indent));
    printer->write("", value);
    return std::move(printer->buf);
}
