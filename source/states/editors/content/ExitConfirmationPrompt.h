// Asks before an editor with unsaved work is left.
#pragma once

#include "states/editors/content/Prompt.h"

class ExitConfirmationPrompt final : public Prompt {
public:
    static const Class& classTable();
    // If the user agrees, opens the editor menu and calls `finishCallback`.
    void init(const Function<void()>& finishCallback = nullptr);
    // Asks the same question over any screen. If the user agrees, calls `goOn`, but doesn't open the editor
    // menu. See UnsavedWork.
    static void beforeExit(Function<void()> goOn);
};
