#include "states/ShaderWarningState.h"

#include "backend/Controls.h"
#include "backend/SaveVariables.h"
#include "flixel/text/FlxText.h"

const Class& ShaderWarningState::classTable() {
    static const Class& table = define<ShaderWarningState, MusicBeatState>("states.ShaderWarningState")
                                    .constructor<>()
                                    .statics("leftState", &leftState)
                                    .field("warnText", &ShaderWarningState::warnText);
    return table;
}

void ShaderWarningState::create() {
    MusicBeatState::create();
    show("This mod uses shaders to enhance visuals of some songs,\n"
         " which your GPU is not compatible with.\n\n"
         "To prevent crashes the shaders have to be disabled.\n\n"
         "If you believe this is a mistake\n"
         "You can reenable shaders in Options.\n\n"
         "Press ENTER to disable shaders and continue.");
}

void ShaderWarningState::update(double elapsed) {
    if (!leftState && controls()->ACCEPT()) {
        leftState = true;
        accept(&SaveVariables::shaders);
    }
    MusicBeatState::update(elapsed);
}
