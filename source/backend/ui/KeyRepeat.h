#pragma once

// Returns how many times a held key acts in this frame. The key starts to act after `delay` seconds, and then
// acts `rate` times a second, at any frame rate. `heldFor` counts the seconds. Set it to 0 when the key is
// pressed.
int keyRepeats(double& heldFor, double elapsed, double delay = 0.5, double rate = 10);
