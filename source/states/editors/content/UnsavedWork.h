// Whether an editor holds work that no file has yet, and the question that comes before it is lost.
#pragma once

#include "core/core.h"

class UnsavedWork {
public:
    explicit operator bool() const { return isThere_; }
    // After each change that a save would write.
    void note() { isThere_ = isChanged_ = true; }
    // Once something else has been loaded.
    void forget() { isThere_ = isChanged_ = false; }

    // When the text to be saved is made, and when it is on the disk: changes between the two aren't in it.
    void startSave() { isChanged_ = false; }
    void finishSave() { isThere_ = isChanged_; }

    // Shows a question, and calls `goOn` if the person agrees: see Prompt and ExitConfirmationPrompt.
    using Question = Function<void(Function<void()> goOn)>;
    // Does what would lose the work: at once when there is none, else after the question.
    void ask(const Question& question, const Function<void()>& goOn) const {
        isThere_ ? question(goOn) : goOn();
    }
    // Until the screen is left, the question also comes before the window closes.
    void guardWindow(const Question& question) const;

private:
    bool isThere_ = false, isChanged_ = false;
};
