#include "states/editors/content/UnsavedWork.h"

#include "states/editors/content/ExitConfirmationPrompt.h"

void UnsavedWork::askBeforeLoss(const Function<void()>& goOn) const {
    isThere_ ? Prompt::beforeLoss(goOn) : goOn();
}

void UnsavedWork::askBeforeExit(const Function<void()>& goOn) const {
    isThere_ ? ExitConfirmationPrompt::beforeExit(goOn) : goOn();
}
