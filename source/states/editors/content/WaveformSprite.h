// Shows the sound of a section behind its notes. Each row of pixels has a bar, which is wider where the sound
// is louder.
#pragma once

#include "flixel/FlxSprite.h"

#include <memory>

class SoundData;

class WaveformSprite final : public FlxSprite {
public:
    static const Class& classTable();
    void init(double x, double width);

    // Shows the sound between two times in milliseconds, or nothing if `data` is null. The sound is read in
    // the background, so the bars appear a little later.
    void read(const std::shared_ptr<const SoundData>& data, double from, double to, int rows);

    void draw() override;

private:
    // How far a bar reaches to each side of the middle, from 0 to 1.
    struct Bar {
        float left = 0, right = 0;
    };
    static std::vector<Bar> measure(const SoundData& data, double from, double to, int rows);
    void drawOn(FlxCamera& camera) override;

    std::vector<Bar> bars_;
    int request_ = 0; // number of the latest call of read()
};
