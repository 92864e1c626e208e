#include "flixel/util/SaveText.h"

#include "core/Json.h"
#include "core/Log.h"
#include "core/core.h"
#include "haxe/format/JsonPrinter.h"

#include <charconv>
#include <cmath>

namespace {
// A value that JSON can't express is written as a record whose only field has one of these names. Ordinary
// field names that begin with a dollar sign get a second dollar sign, so that they aren't mistaken for these
// names.
constexpr const char* mapMark = "$map";     // [key, value, key, value, …]
constexpr const char* enumMark = "$enum";   // [class, constructor, arguments…]
constexpr const char* floatMark = "$float"; // "NaN", "Infinity", "-Infinity"

class SavePrinter final : public JsonPrinter {
public:
    static const Class& classTable() { return JsonPrinter::classTable(); }

    // If a value can't be written, write null instead, so that the others are still saved.
    void write(const Value& key, const Value& value) override {
        const std::size_t start = buf.size();
        const int depth = nind;
        try {
            writeValue(key, value);
        } catch (const Error& error) {
            traceOnce("Part of the field \"" + field_ + "\" can't be saved: " + error.message());
            buf.resize(start);
            buf += "null";
            nind = depth;
        }
    }

    void fieldsString(const Value& value, const List<std::string>& fields) override {
        buf += '{';
        enter();
        bool first = true;
        for (const std::string& name : fields) {
            if (nind == 1) field_ = name;
            if (!first) buf += ',';
            first = false;
            quote(name.starts_with('$') ? "$" + name : name);
            buf += ':';
            write(name, value.to<Record>().get(name));
        }
        leave();
        buf += '}';
    }

private:
    void writeValue(const Value& key, const Value& value) {
        switch (value.kind()) {
        case Value::Kind::Float: return writeFloat(value.asFloat());
        case Value::Kind::Map: {
            const Inside inside(*this, value);
            const List<Value> entries;
            value.to<Map>().forEach([&](const Value& k, const Value& v) {
                entries.push(k);
                entries.push(v);
            });
            return writeMarked(mapMark, entries);
        }
        case Value::Kind::Enum: {
            const auto& constant = static_cast<const EnumValue&>(*value.held());
            List<Value> parts{constant.type.name(), constant.name};
            for (const Value& argument : constant.arguments) parts.push(argument);
            return writeMarked(enumMark, parts);
        }
        case Value::Kind::Function:
        case Value::Kind::Class:
        case Value::Kind::Object: buf += "null"; return;
        default: JsonPrinter::write(key, value);
        }
    }

    void writeMarked(const char* mark, const Value& value) {
        buf += std::string("{\"") + mark + "\":";
        enter();
        JsonPrinter::write(mark, value);
        leave();
        buf += '}';
    }

    // Writes all digits, and always a point or an exponent, so that the number isn't read back as an Int.
    void writeFloat(double number) {
        if (!std::isfinite(number)) return writeMarked(floatMark, Value(number).toText());
        char digits[32];
        const char* const end = std::to_chars(digits, digits + sizeof digits, number).ptr;
        const std::string_view text(digits, end - digits);
        buf += text;
        if (text.find_first_of(".e") == text.npos) buf += ".0";
    }

    std::string field_; // the field of the slot that is being written, for messages
};

Value fromMarked(std::string_view mark, const Value& value) {
    const auto content = value.to<List<Value>>();
    if (mark == floatMark && value.isText()) {
        if (value.asText() == "NaN") return std::nan("");
        return value.asText() == "Infinity" ? HUGE_VAL : -HUGE_VAL;
    }
    if (mark == enumMark && content && content.size() >= 2) {
        // The enumeration may be gone from the program, or it belonged to a script. Its value is then null.
        const Class* type = Class::resolve(content[0].toText());
        const std::string name = content[1].toText();
        if (!type || !type->isEnum() || !type->findStatic(name)) return {};
        return type->enumValue(name, std::span(content.data()->items).subspan(2));
    }
    if (mark != mapMark || !content || content.size() % 2 != 0)
        throw Error("Invalid value of kind " + std::string(mark));
    const Map map;
    for (std::size_t i = 0; i < content.size(); i += 2) map.set(content[i], content[i + 1]);
    return map;
}

// Returns the value after turning records like {"$map": …} back into the maps, enum values and numbers that
// were saved.
Value restored(const Value& value) {
    if (value.isList()) {
        const auto list = value.to<List<Value>>();
        for (std::size_t i = 0; i < list.size(); ++i) list.set(i, restored(list[i]));
        return list;
    }
    if (!value.isRecord()) return value;
    const Record record;
    std::optional<Value> marked;
    value.to<Record>().forEach([&](const std::string& name, const Value& field) {
        if (!name.starts_with('$'))
            record.set(name, restored(field));
        else if (name.starts_with("$$"))
            record.set(std::string_view(name).substr(1), restored(field));
        else
            marked = fromMarked(name, restored(field));
    });
    return marked ? *marked : Value(record);
}
}

std::string saveText(const Record& data) {
    const auto printer = make<SavePrinter>();
    printer->write("", data);
    return std::move(printer->buf);
}

Record parseSaveText(std::string_view text) {
    const Record data = restored(parseJson(text)).to<Record>();
    if (!data) throw Error("it is not a JSON object");
    return data;
}
