// Remembers whether an editor has unsaved work, and asks before that work would be lost.
#pragma once

#include "core/core.h"

#include <utility>

class UnsavedWork {
public:
    explicit operator bool() const { return isThere_; }
    // Call this after each change that a save would write.
    void markChanged() { isThere_ = isChanged_ = true; }
    // Call this when the editor shows another file or a new one, or when the user has given up the work.
    void forget() { isThere_ = isChanged_ = isSaving_ = false; }

    // Call startSave() when the text to save is created, and finishSave() when it is on the disk. Changes in
    // between stay unsaved.
    void startSave() {
        isChanged_ = false;
        isSaving_ = true;
    }
    // Returns false if forget() was called after startSave(): the editor then no longer shows the saved file.
    bool finishSave() {
        isThere_ = isChanged_;
        return std::exchange(isSaving_, false);
    }

    // Call this before an action that would lose unsaved work. It calls `goOn` immediately if there is no
    // such work, otherwise only if the user agrees.
    void askBeforeLoss(const Function<void()>& goOn) const;
    void askBeforeExit(const Function<void()>& goOn) const; // the same before leaving the editor

private:
    bool isThere_ = false, isChanged_ = false, isSaving_ = false;
};
