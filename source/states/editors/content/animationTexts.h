#pragma once

#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUINumericStepper.h"

// Returns the contents of an editor's fields for an animation. Compare it with an earlier result to find out
// whether the user has changed a field.
template<class Editor> std::string animationTexts(const Editor& editor) {
    return editor.animationInputText->text() + "\n" + editor.animationNameInputText->text() + "\n" +
           editor.animationIndicesInputText->text() + "\n" + editor.animationFramerate->text() +
           (editor.animationLoopCheckBox->checked() ? "\nloop" : "");
}
