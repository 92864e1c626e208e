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

// Shows errors as messages in the editor. An error that repeats in every frame is shown only once.
static void showErrors(const ShowOutput& showOutput) {
    constexpr double pause = 0.5; // seconds; after a longer pause, the same error is shown again
    FlxG::game->onError = [showOutput, last = std::string(),
                           time = -pause](const std::exception& error) mutable {
        const std::string message = std::string("Error: ") + error.what();
        const bool isRepeated = message == last && Clock::now() - time < pause;
        last = message;
        time = Clock::now();
        if (isRepeated) return;
        Application::traceStack(error);
        showOutput(message, true);
    };
}

void enterEditor(const ShowOutput& showOutput, const UnsavedWork& work) {
    enterEditor(showOutput, [&work](const Function<void()>& goOn) {
        // The editor may have been opened while an edited chart was played as a song. Then ask about the
        // chart's edits, too.
        hasUnsavedEdits() ? ExitConfirmationPrompt::beforeExit(goOn) : work.askBeforeExit(goOn);
    });
}

void enterEditor(const ShowOutput& showOutput, const Function<void(Function<void()>)>& askBeforeExit) {
    FlxG::mouse->set_visible(true);
    showErrors(showOutput);
    FlxG::game->mayClose = [askBeforeExit] {
        WidgetFocus::end(); // accept the text that is being typed
        askBeforeExit([] { FlxG::game->close(); });
        return false;
    };
}

void leaveEditor() {
    CurrentSong::end(); // ends the song that the editor was opened from
    FlxG::mouse->set_visible(false);
    MusicBeatState::switchState(make<MasterEditorMenu>());
    playMenuMusic();
}
