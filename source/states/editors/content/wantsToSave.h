#pragma once

// Whether a key that was just pressed goes with Control. Quick fingers let go of it in the frame in which
// they press the other.
bool holdsControl();

// Control and S, also while somebody types: what is in the field counts, and the typing ends.
bool wantsToSave();
