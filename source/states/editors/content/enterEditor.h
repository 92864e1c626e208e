// The doors of an editor.
#pragma once

#include "core/core.h"

class UnsavedWork;

using ShowOutput = Function<void(std::string message, bool isError)>;

// Begins an editor whose screen is built: shows the pointer, asks before the window closes over unsaved work,
// and keeps the editor open whatever its callbacks, keys and dialogs throw: `showOutput` gets "Error: " and
// the message.
void enterEditor(const ShowOutput& showOutput, const UnsavedWork& work);
// For one that has rules of its own: `askBeforeExit` does what it is given, perhaps after a question.
void enterEditor(const ShowOutput& showOutput, const Function<void(Function<void()> goOn)>& askBeforeExit);

// Goes to the editor menu, without a question.
void leaveEditor();
