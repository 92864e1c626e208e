#include "kelvolua/InputQueries.h"

#include "backend/Controls.h"
#include "core/Unicode.h"
#include "flixel/FlxG.h"
#include "flixel/input/gamepad/FlxGamepad.h"
#include "flixel/input/gamepad/FlxGamepadInputID.h"
#include "flixel/input/gamepad/FlxGamepadManager.h"
#include "flixel/input/keyboard/FlxKeyboard.h"

namespace {
const char* listOf(InputQueries::State state) {
    return state == InputQueries::JustPressed ? "justPressed"
           : state == InputQueries::Pressed   ? "pressed"
                                              : "justReleased";
}

int stick(bool isLeft) {
    return isLeft ? FlxGamepadInputID::LEFT_ANALOG_STICK : FlxGamepadInputID::RIGHT_ANALOG_STICK;
}
}

Value InputQueries::keyboard(State state, const std::string& key) {
    return Value(FlxG::keys).get(listOf(state)).get(key);
}

bool InputQueries::gamepad(State state, int id, const std::string& button) {
    return Value(FlxG::gamepads->getByID(id)).get(listOf(state)).get(button) == Value(true);
}

double InputQueries::gamepadAnalogX(int id, bool leftStick) {
    const Ref<FlxGamepad> pad = FlxG::gamepads->getByID(id);
    return pad ? pad->getXAxis(stick(leftStick)) : 0;
}

double InputQueries::gamepadAnalogY(int id, bool leftStick) {
    const Ref<FlxGamepad> pad = FlxG::gamepads->getByID(id);
    return pad ? pad->getYAxis(stick(leftStick)) : 0;
}

bool InputQueries::action(State state, const std::string& name) {
    std::string word = lowerCase(name);
    if (word == "left" || word == "down" || word == "up" || word == "right") word = "note_" + word;
    const Controls& controls = *Controls::instance;
    return state == JustPressed ? controls.justPressed(word)
           : state == Pressed   ? controls.pressed(word)
                                : controls.justReleased(word);
}
