#pragma once

// Control and S, also while somebody types: what is in the field counts, and the typing ends.
bool wantsToSave();
