#include "states/editors/content/ExitConfirmationPrompt.h"

#include "backend/topScreen.h"
#include "flixel/FlxG.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "lime/app/Application.h"
#include "states/editors/content/enterEditor.h"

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
            leaveEditor();
            if (finishCallback) finishCallback();
        },
        nullptr, "Exit");
}

void ExitConfirmationPrompt::beforeExit(Function<void()> goOn) {
    if (Application::current->window->isLost()) return goOn(); // the window is gone, so nobody could answer
    const Ref<FlxState> top = topScreen();
    if (top.as<ExitConfirmationPrompt>()) return; // the question is already open
    const auto prompt = make<ExitConfirmationPrompt>();
    prompt->yesFunction = goOn;
    // Songs hide the mouse pointer: show it for the question, and hide it again afterwards.
    if (!FlxG::mouse->visible()) prompt->closeCallback = [] { FlxG::mouse->set_visible(false); };
    FlxG::mouse->set_visible(true);
    top->openSubState(prompt);
}
