#include "flixel/FlxG.h"
#include "flixel/input/gamepad/FlxGamepadManager.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

TEST(FlxGamepad, TakesATremblingTriggerForOnePress) {
    const Ref<FlxGamepad> pad = make<FlxGamepad>(0, nullptr);
    int presses = 0;
    const Function<void(int)> count = [&](int button) {
        presses += button == FlxGamepadInputID::RIGHT_TRIGGER;
    };
    FlxG::gamepads->onPress.add(count);
    for (const int place : {16000, 17000, 16000, 17000, 16000}) // around half way
        pad->setAxis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, place);
    EXPECT_EQ(presses, 1);
    pad->setAxis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, 0);
    pad->setAxis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, 32767);
    FlxG::gamepads->onPress.remove(count);
    EXPECT_EQ(presses, 2);
}
