// Applies the files "custom_notetypes/" + type + ".txt", which set members of every note of a type. Each line
// sets one member, such as "rgbShader.enabled: false".
#pragma once

#include "core/core.h"

class NoteTypesConfig {
public:
    static const Class& classTable();

    // The contents of the files, by type. Each file is a list of records, one for each line: `property` is
    // the path to the member as a list of names, and `value` is the member's new value.
    static Map noteTypesData;
    static void clearNoteTypesData();
    static List<Record> loadNoteTypeData(const std::string& type);
    static void applyNoteTypeData(const Ref<Object>& note, const std::string& type);

    static Value interpretValue(const std::string& text);
    // Reads or writes the member that one part of a `property` path names, such as "offset" or "list[2]".
    static Value propCheckArray(const Value& object, const std::string& name, bool writes = false,
                                const Value& value = {});
};
