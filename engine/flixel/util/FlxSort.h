// Functions that compare two values for sorting. The result is negative if `a` comes first.
#pragma once

#include "core/Object.h"

class FlxObject;

struct FlxSort {
    static const Class& classTable();

    static constexpr int ASCENDING = -1;
    static constexpr int DESCENDING = 1;
    static int byY(int order, const Ref<FlxObject>& a, const Ref<FlxObject>& b);
    static int byValues(int order, double a, double b) { return a < b ? order : a > b ? -order : 0; }
};
