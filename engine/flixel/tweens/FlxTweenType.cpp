/*
 * Registers the tween types under their names in one table, which is built on the first call and
 * returned by reference from then on. The order of the entries is separate from the numbers in the
 * header.
 */
#include "flixel/tweens/FlxTweenType.h"

#include "core/core.h"

template<> const Class& enumTable<FlxTweenType>() {
    using enum FlxTweenType;
    // ONESHOT must come first, because the first value is the default.
    static const Class& table =
        defineEnum<FlxTweenType>("flixel.tweens.FlxTweenType", {{"ONESHOT", ONESHOT},
                                                                {"PERSIST", PERSIST},
                                                                {"LOOPING", LOOPING},
                                                                {"PINGPONG", PINGPONG},
                                                                {"BACKWARD", BACKWARD}});
    return table;
}
