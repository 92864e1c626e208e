// The layout in which the editors save: one member a line, but what stands under the listed names on single
// lines, as far as it holds no further lists or records.
#pragma once

#include "haxe/format/JsonPrinter.h"

class KelvoJsonPrinter final : public JsonPrinter {
public:
    static const Class& classTable();
    static std::string print(const Value& value, const List<std::string>& ignoreTab = nullptr);

    List<std::string> _ignoreTab;
    bool _singleLineCheckNext = false; // within a listed member

    void fieldsString(const Value& value, const List<std::string>& fields) override;
    void fieldsStringEx(const Value& value, const List<std::string>& fields, bool fromMap = false);

protected:
    void writeList(const ListBase& list) override;
    void writeMap(const Record& entries, const List<std::string>& fields) override;
};
