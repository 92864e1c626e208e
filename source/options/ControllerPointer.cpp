#include "options/ControllerPointer.h"

#include "flixel/FlxG.h"
#include "flixel/addons/display/shapes/FlxShapeCircle.h"
#include "flixel/input/gamepad/FlxGamepadManager.h"

const Class& ControllerPointer::classTable() {
    using Me = ControllerPointer;
    static const Class& table = define<Me, FlxSprite>("options.ControllerPointer")
                                    .constructor<>()
                                    .field("stickX", &Me::stickX)
                                    .field("stickY", &Me::stickY);
    return table;
}

void ControllerPointer::init() {
    constexpr double radius = 20;
    FlxSprite::init();
    loadGraphicFromSprite(make<FlxShapeCircle>(0, 0, radius, Record(), -1));
    offset.set(radius, radius);
    set_alpha(0.6);
    screenCenter();
}

void ControllerPointer::followStick(double elapsed) {
    constexpr double speed = 1000; // pixels a second
    resetStick();
    for (const Ref<FlxGamepad>& pad : FlxG::gamepads->getActiveGamepads()) {
        stickX = pad->getXAxis(FlxGamepadInputID::LEFT_ANALOG_STICK);
        stickY = pad->getYAxis(FlxGamepadInputID::LEFT_ANALOG_STICK);
        if (isMoving()) break;
    }
    set_x(std::clamp(x() + stickX * speed * elapsed, 0.0, double(FlxG::width)));
    set_y(std::clamp(y() + stickY * speed * elapsed, 0.0, double(FlxG::height)));
}
