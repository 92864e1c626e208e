// A line that a script prints, or an error in a script, shown over the song. It fades out after some seconds.
#pragma once

#include "flixel/text/FlxText.h"

class DebugLuaText final : public FlxText {
public:
    static const Class& classTable();
    void init();

    double disableTime = 6; // seconds until the text disappears; it fades out during the last second
    void stay();            // shows the text for another 6 seconds
    void update(double elapsed) override;
};
