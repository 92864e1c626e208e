// The animations of whatever plays along with a song: notes, receptors, splashes, characters.
#pragma once

#include "flixel/animation/FlxAnimationController.h"

class KelvoAnimationController final : public FlxAnimationController {
public:
    static const Class& classTable();
    void update(double elapsed) override;

    bool followGlobalSpeed = true; // as quick as the song is played
};
