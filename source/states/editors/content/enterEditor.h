// Starting and leaving an editor.
#pragma once

#include "core/core.h"

class UnsavedWork;

using ShowOutput = Function<void(std::string message, bool isError)>;

// Call this when the editor's screen is complete. It shows the pointer and asks before the window is closed
// with unsaved work. After an error the editor stays open, and `showOutput` gets "Error: " and the message.
void enterEditor(const ShowOutput& showOutput, const UnsavedWork& work);
// The same for an editor that decides itself when to ask. `askBeforeExit` should call `goOn`, perhaps after a
// question.
void enterEditor(const ShowOutput& showOutput, const Function<void(Function<void()> goOn)>& askBeforeExit);

// Opens the editor menu without asking.
void leaveEditor();
