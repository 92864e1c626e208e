// SDL stamps a key's press when it takes it from the system, which a long frame delays. The window system X
// tells when it happened.
#pragma once

// From now on the timestamp of each SDL_KEYDOWN is the time of the press, where the system tells it.
void stampPresses();
