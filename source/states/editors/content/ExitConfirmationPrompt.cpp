#include "states/editors/content/ExitConfirmationPrompt.h"

#include "backend/CurrentSong.h"
#include "backend/CustomFadeTransition.h"
#include "backend/MusicBeatState.h"
#include "backend/ui/MenuSounds.h"
#include "flixel/FlxG.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "states/editors/MasterEditorMenu.h"

const Class& ExitConfirmationPrompt::classTable() {
    static const Class& table =
        define<ExitConfirmationPrompt, Prompt>("states.editors.content.ExitConfirmationPrompt")
            .constructor<Function<void()>>();
    return table;
}

void ExitConfirmationPrompt::init(const Function<void()>& finishCallback) {
    Prompt::init(
        "There's unsaved progress,\nare you sure you want to exit?",
        [finishCallback] {
            exit();
            if (finishCallback) finishCallback();
        },
        nullptr, "Exit");
}

void ExitConfirmationPrompt::beforeExit(Function<void()> goOn) {
    Ref<FlxState> top = FlxG::state;
    while (top->subState() && !top->subState().as<CustomFadeTransition>()) top = top->subState();
    if (top.as<ExitConfirmationPrompt>()) return; // it is being asked
    const auto prompt = make<ExitConfirmationPrompt>();
    prompt->yesFunction = goOn;
    top->openSubState(prompt);
}

void ExitConfirmationPrompt::exit() {
    CurrentSong::end(); // the one from which the editor was opened
    FlxG::mouse->set_visible(false);
    MusicBeatState::switchState(make<MasterEditorMenu>());
    playMenuMusic();
}
