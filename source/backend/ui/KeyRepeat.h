#pragma once

// Returns how many times a held key acts in this frame. After `delay` seconds, the key acts `rate` times a
// second, at any frame rate. `heldFor` counts the seconds. Set it to 0 when the key is pressed.
int keyRepeats(double& heldFor, double elapsed, double delay = 0.5, double rate = 10);
