#pragma once

// Whether a key that was just pressed counts as pressed with Control. This includes the frame in which
// Control is released, because fast typists may press the key and release Control within a frame.
bool holdsControl();

// Whether Control + S was pressed. It also works while the user is typing in a field: the typed text is
// accepted first.
bool wantsToSave();
