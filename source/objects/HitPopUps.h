// What a hit throws up: its rating and the digits of the combo.
#pragma once

#include "backend/NumberPair.h"
#include "flixel/group/FlxSpriteGroup.h"

class Rating;

// The key of a picture in the stage's style.
std::string uiImage(const std::string& name);

// Where the corners of a rating and of the first digit lie, as the player has set them. `left` is where both
// begin.
NumberPair ratingPlace(const FlxSprite& picture, double left);
NumberPair digitPlace(const FlxSprite& picture, double left);
constexpr int digitDistance = 43;

struct HitPopUps {
    Ref<FlxSpriteGroup> group;
    double rate; // of playback
    bool showsRating, showsWord, showsDigits;

    // Has the pictures ready.
    static void load(const List<Ref<Rating>>& ratings);
    void show(const Rating& rating, int combo) const;

private:
    Ref<FlxSprite> popUp(const std::string& image, double gravity, int slowest, int quickest) const;
};
