#include "flixel/tweens/FlxTweenType.h"

#include "core/core.h"

template<> const Class& enumTable<FlxTweenType>() {
    using enum FlxTweenType;
    // The first one is what a missing value means.
    static const Class& table =
        defineEnum<FlxTweenType>("flixel.tweens.FlxTweenType", {{"ONESHOT", ONESHOT},
                                                                {"PERSIST", PERSIST},
                                                                {"LOOPING", LOOPING},
                                                                {"PINGPONG", PINGPONG},
                                                                {"BACKWARD", BACKWARD}});
    return table;
}
