// The small overlay that shows the volume for a moment after a volume key was pressed.
#pragma once

#include "display/DrawList.h"

class FlxSoundTray {
public:
    void show(double volume);
    void update(double elapsed);
    bool visible() const { return left_ > 0; }
    // Draws the overlay at the top of the window, over the game.
    void draw(const Target& window);

private:
    double volume_ = 0;
    double shown_ = 0, left_ = 0; // seconds since it appeared, and until it disappears
};
