#pragma once

#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUINumericStepper.h"

// The contents of an editor's fields for an animation, to find out whether somebody has changed any of them.
template<class Editor> std::string animationTexts(const Editor& editor) {
    return editor.animationInputText->text() + "\n" + editor.animationNameInputText->text() + "\n" +
           editor.animationIndicesInputText->text() + "\n" + editor.animationFramerate->text() +
           (editor.animationLoopCheckBox->checked() ? "\nloop" : "");
}
