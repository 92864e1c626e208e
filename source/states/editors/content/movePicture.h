// What moves a picture in an editor: arrow keys step by step, and the right mouse button.
#pragma once

#include "backend/NumberPair.h"

// How far this frame's arrow keys move an offset: a step at a press and, held, 60 in a second; ten times as
// many with SHIFT. Offsets count against the picture: LEFT and UP add to them. `heldFor` counts the seconds.
NumberPair offsetSteps(double& heldFor, double elapsed);

class RightDrag {
public:
    // How far the pointer has dragged in this frame, in pixels. A press on a panel drags nothing.
    NumberPair move();

private:
    bool isOn_ = false;
};
