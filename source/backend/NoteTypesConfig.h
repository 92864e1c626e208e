// Files that set members of every note of a type: "custom_notetypes/" + type + ".txt", one a line, such as
// "rgbShader.enabled: false". Notes are reached by the names of their members.
#pragma once

#include "core/core.h"

class NoteTypesConfig {
public:
    static const Class& classTable();

    // By type, a list of records: `property`, the names on the way to a member, and `value`.
    static Map noteTypesData;
    static void clearNoteTypesData();
    static List<Record> loadNoteTypeData(const std::string& type);
    static void applyNoteTypeData(const Ref<Object>& note, const std::string& type);

    static Value interpretValue(const std::string& text);
    // Reads or writes one name on the way, such as "offset" or "list[2]".
    static Value propCheckArray(const Value& object, const std::string& name, bool writes = false,
                                const Value& value = {});
};
