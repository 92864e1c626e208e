// Functions by which Lua scripts use the members of all objects and classes.
#pragma once

#include "core/core.h"

struct ReflectionFunctions {
    static const Class& classTable();
    static void addLuaFunctions();

    // Marks a text that stands for an object, because Lua scripts can't hold objects. The text consists of
    // this mark, "::" and a path that starts at the gameplay screen. If another "::" and a class name follow,
    // the path starts at that class.
    static std::string instanceStr;
    // The object for which such a text stands. Returns all other values unchanged.
    static Value parseSingleInstance(const Value& value);
    // Replaces each value in the list by the result of parseSingleInstance(), and returns the same list. If
    // `values` is null, returns an empty list.
    static List<Value> parseInstances(const List<Value>& values);
    // Calls the method at a path that starts at `object`. Returns null if there is no such method.
    static Value callMethodFromObject(const Value& object, const std::string& path,
                                      const List<Value>& arguments);
};
