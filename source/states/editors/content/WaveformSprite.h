// The sound of a section beside its notes: a bar for each row of pixels, as wide as the sound is loud there.
#pragma once

#include "flixel/FlxSprite.h"

#include <memory>

class SoundData;

class WaveformSprite final : public FlxSprite {
public:
    static const Class& classTable();
    void init(double x, double width);

    // From a part of the sound, in milliseconds. It is read beside the main thread and shown a little later;
    // without data nothing is.
    void read(const std::shared_ptr<const SoundData>& data, double from, double to, int rows);

    void draw() override;

private:
    // To both sides of the middle, 0 to 1.
    struct Bar {
        float left = 0, right = 0;
    };
    static std::vector<Bar> measure(const SoundData& data, double from, double to, int rows);
    void drawOn(FlxCamera& camera) override;

    std::vector<Bar> bars_;
    int request_ = 0; // the newest
};
