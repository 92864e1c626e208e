/*
 * Measures how far the user moves a picture in the current frame, by arrow keys or by dragging.
 * Neither way changes the picture itself: the caller adds the returned pair to whatever it edits.
 * Both remember something between frames, the keys in the caller's `heldFor` and the drag in
 * `isOn_`, so they should be asked in every frame.
 */
#include "states/editors/content/movePicture.h"

#include "backend/ui/KeyRepeat.h"
#include "backend/ui/Widget.h"
#include "flixel/FlxG.h"
#include "flixel/input/gamepad/FlxGamepadInputID.h"
#include "flixel/input/gamepad/FlxGamepadManager.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/input/mouse/FlxMouse.h"

NumberPair offsetSteps(double& heldFor, double elapsed) {
    const FlxKeyboard& keys = *FlxG::keys;
    // Once no arrow key is down, the wait before repeating starts anew.
    if (!keys.anyPressed({FlxKey::LEFT, FlxKey::RIGHT, FlxKey::UP, FlxKey::DOWN})) {
        heldFor = 0;
        return {};
    }
    const bool isQuick =
        keys.pressed(FlxKey::SHIFT) || FlxG::gamepads->anyPressed(FlxGamepadInputID::LEFT_SHOULDER);
    const int repeats = keyRepeats(heldFor, elapsed, 0.6, 60);
    const auto steps = [&](int key) {
        // The first press counts at once, and repeats are added for keys still held. With SHIFT, a
        // held key and 2 repeats in this frame, the result is 10 * (0 + 2) = 20.
        return (isQuick ? 10 : 1) * (keys.justPressed(key) + repeats * keys.pressed(key));
    };
    return {double(steps(FlxKey::LEFT) - steps(FlxKey::RIGHT)),
            double(steps(FlxKey::UP) - steps(FlxKey::DOWN))};
}

NumberPair RightDrag::delta() {
    const FlxMouse& mouse = *FlxG::mouse;
    if (mouse.justPressed(FlxMouse::Right)) {
        // This is decided once, when the button goes down. A drag that began on the scene
        // therefore goes on when the pointer crosses a panel.
        isOn_ = !Widget::ownsPointer();
        return {};
    }
    if (!isOn_ || !mouse.pressed(FlxMouse::Right)) return {};
    return {double(mouse.deltaScreenX()), double(mouse.deltaScreenY())};
}
