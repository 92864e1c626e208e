// Asks before an editor with unsaved work is left.
#pragma once

#include "states/editors/content/Prompt.h"

class ExitConfirmationPrompt final : public Prompt {
public:
    static const Class& classTable();
    // If the user agrees, opens the editor menu and calls `finishCallback`.
    void init(const Function<void()>& finishCallback = nullptr);
    // Asks the same question over any screen, but only calls `goOn` if the user agrees. See UnsavedWork.
    static void beforeExit(Function<void()> goOn);
};
