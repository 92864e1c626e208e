// The animation controller of notes, receptors, splashes and characters. Their animations follow the playback
// rate of the song.
#pragma once

#include "flixel/animation/FlxAnimationController.h"

class KelvoAnimationController final : public FlxAnimationController {
public:
    static const Class& classTable();
    void update(double elapsed) override;

    bool followGlobalSpeed = true; // follow FlxG::animationTimeScale
};
