// Some methods call a function at once and for their caller, as a list's `sort` does. What it throws then
// goes on to that caller; where any other method calls a function of a script, the error is reported and ends
// there.
#pragma once

#include "core/Class.h"

// Marks such methods of a class in its table.
const Class& passingErrors(std::initializer_list<std::string_view> methods, const Class& table);
bool passesErrors(const Class::Member& method);
