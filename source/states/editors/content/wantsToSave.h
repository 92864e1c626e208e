#pragma once

// Whether a key that was just pressed counts as pressed with Control. It does even if Control is released in
// the same frame, because fast typists do that.
bool holdsControl();

// Whether Control + S was pressed. It also works while the user is typing in a field: the typed text is
// accepted first.
bool wantsToSave();
