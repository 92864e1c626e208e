#include "flixel/util/FlxSort.h"

#include "core/core.h"

const Class& FlxSort::classTable() {
    static const Class& table = define<FlxSort>("flixel.util.FlxSort")
                                    .constant("ASCENDING", ASCENDING)
                                    .constant("DESCENDING", DESCENDING)
                                    .staticMethod("byValues", &byValues);
    return table;
}
