// The keyboard, available as `FlxG.keys`.
#pragma once

#include "core/core.h"
#include "flixel/input/ButtonStates.h"

// Scripts read this like an object with a Bool for each key: `FlxG.keys.justPressed.SPACE`.
class FlxButtonList final : public Object {
public:
    static const Class& classTable();
    using Lookup = std::optional<int> (*)(std::string_view name);
    void init(const ButtonStates* states, int state, Lookup lookup);
    bool readMember(std::string_view name, Value& value) const override;

private:
    const ButtonStates* states_ = nullptr; // belongs to the keyboard or a gamepad
    int state_ = 0;
    Lookup lookup_ = nullptr;
};

class FlxKeyboard final : public Object {
public:
    static const Class& classTable();
    void init();

    bool pressed(int key) const { return states.is(key, 1); }
    bool justPressed(int key) const { return states.is(key, 2); }
    bool justReleased(int key) const { return states.is(key, -1); }
    bool anyPressed(const List<int>& keys) const { return checkKeyArrayState(keys, 1); }
    bool anyJustPressed(const List<int>& keys) const { return checkKeyArrayState(keys, 2); }
    bool anyJustReleased(const List<int>& keys) const { return checkKeyArrayState(keys, -1); }
    bool checkStatus(int key, int state) const { return key != -1 && states.is(key, state); }
    // False if `keys` is null.
    bool checkKeyArrayState(const List<int>& keys, int state) const;
    int firstPressed() const { return states.first(1); }
    int firstJustPressed() const { return states.first(2); }
    int firstJustReleased() const { return states.first(-1); }
    List<int> preventDefaultKeys; // has no effect, but scripts may set it

    ButtonStates states;

private:
    Ref<FlxButtonList> pressed_, justPressed_, justReleased_, released_;
};
