// Functions by which Lua scripts reach every member of every object and class.
#pragma once

#include "core/core.h"

struct ReflectionFunctions {
    static const Class& classTable();
    static void implement();

    // Scripts pass objects as texts: this, "::" and a path from the gameplay screen, or from the class whose
    // name follows behind another "::".
    static std::string instanceStr;
    // The object that such a text stands for; other values as they are.
    static Value parseSingleInstance(const Value& value);
    // The same for a whole list, in place; none gives an empty one.
    static List<Value> parseInstances(const List<Value>& values);
    // Null when the path leads nowhere.
    static Value callMethodFromObject(const Value& object, const std::string& path,
                                      const List<Value>& arguments);
};
