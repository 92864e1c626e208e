#include "states/editors/content/KelvoJsonPrinter.h"

#include <algorithm>

const Class& KelvoJsonPrinter::classTable() {
    using Me = KelvoJsonPrinter;
    static const Class& table = define<Me, JsonPrinter>("states.editors.content.KelvoJsonPrinter")
                                    .constructor<Function<Value(Value, Value)>, std::string>()
                                    .field("_ignoreTab", &Me::_ignoreTab)
                                    .field("_singleLineCheckNext", &Me::_singleLineCheckNext)
                                    .method("fieldsStringEx", &Me::fieldsStringEx, {false})
                                    .staticMethod("print", &print, {nullptr});
    return table;
}

std::string KelvoJsonPrinter::print(const Value& value, const List<std::string>& ignoreTab) {
    const auto printer = make<KelvoJsonPrinter>(nullptr, "\t");
    if (ignoreTab) printer->_ignoreTab = ignoreTab;
    printer->write("", value);
    return std::move(printer->buf);
}

static bool isContainer(const Value& value) { return value.isRecord() || value.isList(); }

void KelvoJsonPrinter::writeList(const ListBase& list) {
    bool isCompact = _singleLineCheckNext;
    for (std::size_t i = 0; isCompact && i < list.length(); ++i) isCompact = !isContainer(list.valueAt(i));
    if (!isCompact) return JsonPrinter::writeList(list);
    buf += '[';
    enter();
    for (std::size_t i = 0; i < list.length(); ++i) {
        if (i > 0) buf += ", ";
        write(int(i), list.valueAt(i));
    }
    leave();
    buf += ']';
}

void KelvoJsonPrinter::writeMap(const Record& entries, const List<std::string>& fields) {
    fieldsStringEx(entries, fields, true);
}

void KelvoJsonPrinter::fieldsString(const Value& value, const List<std::string>& fields) {
    fieldsStringEx(value, fields);
}

void KelvoJsonPrinter::fieldsStringEx(const Value& value, const List<std::string>& fields, bool fromMap) {
    const bool isCompact = _singleLineCheckNext && std::ranges::none_of(fields, [&](const std::string& name) {
                               return isContainer(value.get(name));
                           });
    bool isFirst = true, breaksLines = !isCompact;
    buf += '{';
    enter();
    for (const std::string& name : fields) {
        const Value field = value.get(name);
        if (field.isFunction()) continue;
        if (!std::exchange(isFirst, false)) buf += isCompact ? ", " : ",";
        // Even in a map on a single line, a member that is a map gets a line of its own, and so do all
        // members after it.
        if (fromMap && (field.isMap() || isContainer(field))) breaksLines = true;
        if (breaksLines) breakLine();
        quote(name);
        buf += pretty ? ": " : ":";
        const bool wasSingleLine = _singleLineCheckNext;
        if (!wasSingleLine) _singleLineCheckNext = _ignoreTab.contains(name);
        write(name, field);
        _singleLineCheckNext = wasSingleLine;
    }
    leave();
    if (!isFirst && breaksLines) breakLine();
    buf += '}';
}
