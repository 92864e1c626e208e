#include "states/OutdatedState.h"

#include "backend/ClientPrefs.h"
#include "backend/Controls.h"
#include "backend/CoolUtil.h"
#include "backend/VersionFile.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/Label.h"
#include "backend/ui/MenuSounds.h"
#include "core/Log.h"
#include "flixel/FlxG.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/tweens/FlxTween.h"
#include "states/TitleState.h"
#include "states/UpdatingState.h"

const Class& OutdatedState::classTable() {
    using Me = OutdatedState;
    static const Class& table = define<Me, MusicBeatState>("states.OutdatedState")
                                    .constructor<>()
                                    .statics("leftState", &leftState)
                                    .field("warnText", &Me::warnText)
                                    .field("updateV", &Me::updateV);
    return table;
}

// Whether the player wants to hear about new versions, but to download them manually.
static bool onlyTells() { return ClientPrefs::data->checkForUpdates == 1; }

void OutdatedState::create() {
    MusicBeatState::create();
    add(makeVeil());
    updateV = TitleState::updateVersion; // the title screen has just downloaded it
    trace("Client CheckForUpdates: " + std::to_string(ClientPrefs::data->checkForUpdates));
    const std::string text = "Your version of QZR Sorvel Parlo is outdated,\n\n\r\n"
                             "\t\t\t\t\tWould you like to update?\n\n\r\n"
                             "\t\t\t\t\tPress Escape To skip the update\n\r\n"
                             "\t\t\t\t\tPress Enter To " +
                             std::string(onlyTells() ? "go to MODHAVEN" : "download the update") +
                             "\n\r\n"
                             "\t\t\t\t\t\r\n"
                             "\t\t\t\t\t(You can disable this prompt in options)\r\n"
                             "\t\t\t\t\tUPDATE : ";
    warnText = makeLabel(0, 0, FlxG::width, text + updateV, 32, TextAlign::Center);
    warnText->screenCenter(FlxAxes::Y);
    add(warnText);
}

void OutdatedState::update(double elapsed) {
    inputDelay_ -= elapsed;
    const bool listens = !leftState && inputDelay_ <= 0;
    const bool accepts = listens && controls()->ACCEPT(), goesBack = listens && controls()->BACK();
    if (accepts && !onlyTells()) {
        UpdatingState::updateVersion = updateV;
        switchState(make<UpdatingState>());
    } else {
        if (accepts && !VersionFile::page.empty()) {
            CoolUtil::browserLoad(VersionFile::page);
        } else if (accepts) {
            playSound("cancelMenu");
            trace("This build has no download page");
        }
        if (goesBack) skip();
    }
    MusicBeatState::update(elapsed);
}

void OutdatedState::skip() {
    leftState = true;
    FlxG::sound->resume();
    playSound("cancelMenu");
    FlxTween::tween(warnText, {{"alpha", 0}}, 1,
                    {.onComplete = [](Ref<FlxTween>) { switchState(make<TitleState>()); }});
}
