#pragma once

// How often a key that is held acts in this frame: nothing for `delay` seconds, then `rate` times a second,
// however short the frames are. `heldFor` counts the seconds; the caller sets it to 0 when the key goes down.
int keyRepeats(double& heldFor, double elapsed, double delay = 0.5, double rate = 10);
