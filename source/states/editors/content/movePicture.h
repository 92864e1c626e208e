// Moving a picture in an editor with the arrow keys or the right mouse button.
#pragma once

#include "backend/NumberPair.h"

// Returns how far the arrow keys move an offset in this frame. A key moves it by 1 when pressed and, once
// it has been held for 0.6 seconds, by 60 a second. With SHIFT, it moves ten times as far. LEFT and UP
// increase the offset, because a picture moves against its offset. `heldFor` counts the seconds for which a
// key has been held.
NumberPair offsetSteps(double& heldFor, double elapsed);

class RightDrag {
public:
    // Returns how far the pointer was dragged in this frame, in pixels. Ignores drags that begin on a panel.
    NumberPair delta();

private:
    bool isOn_ = false;
};
