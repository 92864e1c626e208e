#include "states/ErrorState.h"

#include "backend/Controls.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/Label.h"
#include "flixel/FlxG.h"
#include "states/MainMenuState.h"

#include <cmath>
#include <numbers>

const Class& ErrorState::classTable() {
    using Me = ErrorState;
    static const Class& table =
        define<Me, MusicBeatState>("states.ErrorState")
            .constructor<std::string, Function<void()>, Function<void()>>({nullptr, nullptr})
            .field("acceptCallback", &Me::acceptCallback)
            .field("backCallback", &Me::backCallback)
            .field("errorMsg", &Me::errorMsg)
            .field("errorSine", &Me::errorSine)
            .field("errorText", &Me::errorText);
    return table;
}

void ErrorState::init(const std::string& error, Function<void()> accept, Function<void()> back) {
    errorMsg = error;
    acceptCallback = accept;
    backCallback = back;
    MusicBeatState::init();
}

void ErrorState::create() {
    add(makeBackdrop(FlxColor::GRAY));
    errorText = makeLabel(0, 0, FlxG::width - 300, errorMsg, 32, TextAlign::Center, 2);
    errorText->screenCenter();
    add(errorText);
    MusicBeatState::create();
}

void ErrorState::update(double elapsed) {
    errorSine += 180 * elapsed;
    errorText->set_alpha(1 - std::sin(std::numbers::pi * errorSine / 180));
    if (controls()->ACCEPT() && acceptCallback)
        acceptCallback();
    else if (controls()->BACK() && backCallback)
        backCallback();
    else if (controls()->BACK() && !acceptCallback)
        switchState(make<MainMenuState>()); // otherwise, nothing would close a screen without callbacks
    MusicBeatState::update(elapsed);
}
