#include "states/editors/content/OutputLine.h"

#include "backend/topScreen.h"
#include "backend/ui/MenuSounds.h"
#include "flixel/FlxG.h"
#include "flixel/util/FlxColor.h"

#include <algorithm>

const Class& OutputLine::classTable() {
    static const Class& table = define<OutputLine, FlxText>("states.editors.content.OutputLine")
                                    .constructor<>()
                                    .field("time", &OutputLine::time)
                                    .method("show", &OutputLine::show, {false});
    return table;
}

void OutputLine::init() {
    FlxText::init(0, 0, 800, "", 24);
    set_alignment(TextAlign::Center);
    setBorderStyle(FlxTextBorderStyle::OutlineFast, FlxColor::BLACK);
    scrollFactor.set(0, 0);
    set_alpha(0);
}

void OutputLine::show(const std::string& message, bool isError) {
    set_color(isError ? FlxColor::RED : FlxColor::WHITE);
    set_borderColor(isError ? FlxColor::WHITE : FlxColor::BLACK); // red on black is hard to read
    set_text(message);
    screenCenter();
    set_alpha(1);
    time = 3;
    playSound(isError ? "cancelMenu" : "scrollMenu", 0.4);
}

// Hides the message while a question is open over the screen, and shows it after the answer.
void OutputLine::draw() {
    if (topScreen()->members.contains(this)) FlxText::draw();
}

void OutputLine::update(double elapsed) {
    FlxText::update(elapsed);
    time = std::max(0., time - elapsed);
    set_alpha(std::min(1., time));
}
