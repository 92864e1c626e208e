/*
 * Orders numbers, or objects by their y, with `order` as the result if `a` is smaller: for 10 and
 * 20, ASCENDING gives -1 and DESCENDING gives 1. Equal values give 0.
 */
#include "flixel/util/FlxSort.h"

#include "core/core.h"
#include "flixel/FlxObject.h"

const Class& FlxSort::classTable() {
    static const Class& table = define<FlxSort>("flixel.util.FlxSort")
                                    .constant("ASCENDING", ASCENDING)
                                    .constant("DESCENDING", DESCENDING)
                                    .staticMethod("byY", &byY)
                                    .staticMethod("byValues", &byValues);
    return table;
}

int FlxSort::byY(int order, const Ref<FlxObject>& a, const Ref<FlxObject>& b) {
    return byValues(order, a->y(), b->y());
}
