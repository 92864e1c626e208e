// Whether an editor holds work that no file has yet, and the question that comes before it is lost.
#pragma once

#include "core/core.h"

#include <utility>

class UnsavedWork {
public:
    explicit operator bool() const { return isThere_; }
    // After each change that a save would write.
    void note() { isThere_ = isChanged_ = true; }
    // Once something else has been loaded.
    void forget() { isThere_ = isChanged_ = isSaving_ = false; }

    // When the text to be saved is made, and when it is on the disk: changes between the two aren't in it.
    void startSave() {
        isChanged_ = false;
        isSaving_ = true;
    }
    // False when something else has been loaded meanwhile: its file is another one.
    bool finishSave() {
        isThere_ = isChanged_;
        return std::exchange(isSaving_, false);
    }

    // Do what would lose the work: at once when there is none, else if the person agrees.
    void askBeforeLoss(const Function<void()>& goOn) const;
    void askBeforeExit(const Function<void()>& goOn) const; // from the editor

private:
    bool isThere_ = false, isChanged_ = false, isSaving_ = false;
};
