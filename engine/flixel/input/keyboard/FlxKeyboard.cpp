#include "flixel/input/keyboard/FlxKeyboard.h"

#include "core/Unicode.h"

#include "flixel/input/keyboard/FlxKey.h"

const Class& FlxButtonList::classTable() {
    static const Class& table = define<FlxButtonList, Object>("flixel.input.FlxButtonList");
    return table;
}

void FlxButtonList::init(const ButtonStates* states, int state, Lookup lookup) {
    states_ = states;
    state_ = state;
    lookup_ = lookup;
}

bool FlxButtonList::readMember(std::string_view name, Value& value) const {
    // Accept only names in upper case. FlxKey::fromString() alone would accept any letter case.
    const std::optional<int> button = name == upperCase(name) ? lookup_(name) : std::nullopt;
    if (button) value = states_->is(*button, state_);
    return bool(button);
}

const Class& FlxKeyboard::classTable() {
    using Me = FlxKeyboard;
    static const Class& table = define<Me, Object>("flixel.input.keyboard.FlxKeyboard")
                                    .readOnly("pressed", &Me::pressed_)
                                    .readOnly("justPressed", &Me::justPressed_)
                                    .readOnly("justReleased", &Me::justReleased_)
                                    .readOnly("released", &Me::released_)
                                    .method("anyPressed", &Me::anyPressed)
                                    .method("anyJustPressed", &Me::anyJustPressed)
                                    .method("anyJustReleased", &Me::anyJustReleased)
                                    .method("checkStatus", &Me::checkStatus)
                                    .method("checkKeyArrayState", &Me::checkKeyArrayState)
                                    .method("firstPressed", &Me::firstPressed)
                                    .method("firstJustPressed", &Me::firstJustPressed)
                                    .method("firstJustReleased", &Me::firstJustReleased)
                                    .field("preventDefaultKeys", &Me::preventDefaultKeys);
    return table;
}

void FlxKeyboard::init() {
    pressed_ = make<FlxButtonList>(&states, 1, &FlxKey::fromString);
    justPressed_ = make<FlxButtonList>(&states, 2, &FlxKey::fromString);
    justReleased_ = make<FlxButtonList>(&states, -1, &FlxKey::fromString);
    released_ = make<FlxButtonList>(&states, 0, &FlxKey::fromString);
}

bool FlxKeyboard::checkKeyArrayState(const List<int>& keys, int state) const {
    return keys && states.isAnyOf({keys.begin(), keys.end()}, state);
}
