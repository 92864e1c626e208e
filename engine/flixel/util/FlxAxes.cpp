/*
 * Registers the axes under their names, with X first and so the default, though NONE is 0.
 */
#include "flixel/util/FlxAxes.h"

#include "core/core.h"

template<> const Class& enumTable<FlxAxes>() {
    static const Class& table = defineEnum<FlxAxes>(
        "flixel.util.FlxAxes",
        {{"X", FlxAxes::X}, {"Y", FlxAxes::Y}, {"XY", FlxAxes::XY}, {"NONE", FlxAxes::NONE}});
    return table;
}
