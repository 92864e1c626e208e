#include "states/FlashingState.h"

#include "backend/Controls.h"
#include "backend/SaveVariables.h"
#include "flixel/text/FlxText.h"

const Class& FlashingState::classTable() {
    static const Class& table = define<FlashingState, MusicBeatState>("states.FlashingState")
                                    .constructor<>()
                                    .statics("leftState", &leftState)
                                    .field("warnText", &FlashingState::warnText);
    return table;
}

void FlashingState::create() {
    MusicBeatState::create();
    show("Hey, watch out!\n\r\n"
         "\t\t\tThis Mod contains some flashing lights!\n\r\n"
         "\t\t\tPress ENTER to disable them now or go to Options Menu.\n\r\n"
         "\t\t\tPress ESCAPE to ignore this message.\n\r\n"
         "\t\t\tYou've been warned!");
}

void FlashingState::update(double elapsed) {
    const bool goesBack = !leftState && controls()->BACK(), accepts = !leftState && controls()->ACCEPT();
    leftState = leftState || accepts || goesBack;
    if (goesBack)
        ignore();
    else if (accepts)
        accept(&SaveVariables::flashing);
    MusicBeatState::update(elapsed);
}
