// The question before an editor is left with unsaved work.
#pragma once

#include "states/editors/content/Prompt.h"

class ExitConfirmationPrompt final : public Prompt {
public:
    static const Class& classTable();
    // `finishCallback` is called on the way to the editor menu.
    void init(const Function<void()>& finishCallback = nullptr);
    // The same question before another way out, over whatever is open: see UnsavedWork.
    static void beforeExit(Function<void()> goOn);
};
