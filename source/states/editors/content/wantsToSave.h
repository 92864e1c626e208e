#pragma once

// Whether Control counts as held for a key that was just pressed. It still does in the frame in which it is
// released, because fast typists release it that early.
bool holdsControl();

// Whether Control + S was pressed. It also works while the user is typing, which ends and accepts the text.
bool wantsToSave();
