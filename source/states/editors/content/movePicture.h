// Moving a picture in an editor with the arrow keys or the right mouse button.
#pragma once

#include "backend/NumberPair.h"

// How far the arrow keys move an offset in this frame: one step when pressed, 60 steps a second while held,
// ten times as far with SHIFT. LEFT and UP increase the offset, because a picture moves against its offset.
// `heldFor` counts the seconds.
NumberPair offsetSteps(double& heldFor, double elapsed);

class RightDrag {
public:
    // How far the pointer was dragged in this frame, in pixels. A drag that begins on a panel doesn't count.
    NumberPair move();

private:
    bool isOn_ = false;
};
