// Prints JSON as the editors save it, with each member on a line of its own. Inside the members named in
// `ignoreTab`, a list or record is printed on a single line if it contains no other list or record.
#pragma once

#include "haxe/format/JsonPrinter.h"

class KelvoJsonPrinter final : public JsonPrinter {
public:
    static const Class& classTable();
    static std::string print(const Value& value, const List<std::string>& ignoreTab = nullptr);

    List<std::string> _ignoreTab;
    bool _singleLineCheckNext = false; // inside a member named in `ignoreTab`

    void fieldsString(const Value& value, const List<std::string>& fields) override;
    void fieldsStringEx(const Value& value, const List<std::string>& fields, bool fromMap = false);

protected:
    void writeList(const ListBase& list) override;
    void writeMap(const Record& entries, const List<std::string>& fields) override;
};
