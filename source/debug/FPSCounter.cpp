#include "debug/FPSCounter.h"

#include "core/Clock.h"
#include "flixel/FlxG.h"
#include "flixel/FlxGame.h"
#include "flixel/util/FlxStringUtil.h"
#include "openfl/system/System.h"
#include "openfl/text/TextFormat.h"

#include <algorithm>

const Class& FPSCounter::classTable() {
    using Me = FPSCounter;
    static const Class& table = define<Me, TextField>("debug.FPSCounter")
                                    .constructor<double, double, int>({10, 10, 0})
                                    .field("currentFPS", &Me::currentFPS)
                                    .property("memoryMegas", &Me::memoryMegas)
                                    .field("times", &Me::times)
                                    .field("deltaTimeout", &Me::deltaTimeout)
                                    .property("updateText", &Me::updateText, &Me::set_updateText);
    return table;
}

void FPSCounter::init(double x, double y, int color) {
    this->x = x;
    this->y = y;
    selectable = mouseEnabled = false;
    set_defaultTextFormat(make<TextFormat>("_sans", 14, color));
    set_autoSize("left");
    multiline = true;
    set_text("FPS: ");
    background = true;
    backgroundColor = int(0xFF000000);
}

double FPSCounter::memoryMegas() const { return System::totalMemory(); }

Function<void()> FPSCounter::updateText() const {
    return updateText_ ? updateText_ : bound(const_cast<FPSCounter*>(this), &FPSCounter::showFigures);
}

void FPSCounter::enterFrame(int milliseconds) {
    // Scale the text like the game, but never make it too small to read.
    scaleX = scaleY = std::clamp(double(FlxG::game->placement().a), 0.6, 1.0);
    const double now = Clock::now() * 1000;
    times.push(now);
    while (times[0] < now - 1000) times.removeAt(0);
    constexpr double pause = 50; // milliseconds between updates, because laying out text is slow
    if (deltaTimeout < pause) {
        deltaTimeout += milliseconds;
        return;
    }
    currentFPS = std::min(int(times.size()), FlxG::updateFramerate());
    updateText()();
    deltaTimeout = 0;
}

void FPSCounter::showFigures() {
    set_text("FPS: " + std::to_string(currentFPS) +
             " • Memory: " + FlxStringUtil::formatBytes(memoryMegas()));
    set_textColor(int(FlxG::drawFramerate() * 0.5 > currentFPS ? 0xFFFF0000 : 0xFFFFFFFF));
}
