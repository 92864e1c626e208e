#include "states/editors/content/enterEditor.h"

#include "backend/CurrentSong.h"
#include "backend/ui/MenuSounds.h"
#include "backend/ui/WidgetFocus.h"
#include "core/Clock.h"
#include "flixel/FlxG.h"
#include "flixel/FlxGame.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "lime/app/Application.h"
#include "states/editors/MasterEditorMenu.h"
#include "states/editors/content/ExitConfirmationPrompt.h"
#include "states/editors/content/UnsavedWork.h"
#include "states/enterSong.h"

// What returns in every frame is shown once.
static void showErrors(const ShowOutput& showOutput) {
    constexpr double pause = 0.5; // without which it is still the same trouble
    FlxG::game->onError = [showOutput, last = std::string(),
                           time = -pause](const std::exception& error) mutable {
        const std::string message = std::string("Error: ") + error.what();
        const bool returns = message == last && Clock::now() - time < pause;
        last = message;
        time = Clock::now();
        if (returns) return;
        Application::traceStack(error);
        showOutput(message, true);
    };
}

void enterEditor(const ShowOutput& showOutput, const UnsavedWork& work) {
    enterEditor(showOutput, [&work](const Function<void()>& goOn) {
        // A character may be edited in the middle of a song whose chart is at risk.
        holdsEdits() ? ExitConfirmationPrompt::beforeExit(goOn) : work.askBeforeExit(goOn);
    });
}

void enterEditor(const ShowOutput& showOutput, const Function<void(Function<void()>)>& askBeforeExit) {
    FlxG::mouse->set_visible(true);
    showErrors(showOutput);
    FlxG::game->mayClose = [askBeforeExit] {
        WidgetFocus::end(); // what is in the field counts
        askBeforeExit([] { FlxG::game->close(); });
        return false;
    };
}

void leaveEditor() {
    CurrentSong::end(); // the one from which the editor was opened
    FlxG::mouse->set_visible(false);
    MusicBeatState::switchState(make<MasterEditorMenu>());
    playMenuMusic();
}
