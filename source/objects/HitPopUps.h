// The pop-ups after a hit: the rating and the digits of the combo.
#pragma once

#include "backend/NumberPair.h"
#include "flixel/group/FlxSpriteGroup.h"

class Rating;

// Returns the image key of a picture in the style of the current stage.
std::string uiImage(const std::string& name);

// Return the top left corner of the rating, and of the combo's first digit. Both are relative to the x
// coordinate `left`, and moved by the player's `comboOffset`.
NumberPair ratingPlace(const FlxSprite& picture, double left);
NumberPair digitPlace(const FlxSprite& picture, double left);
constexpr int digitDistance = 43;

struct HitPopUps {
    Ref<FlxSpriteGroup> group;
    double rate;                              // playback rate
    bool showsRating, showsWord, showsDigits; // the word is "combo"

    // Loads all pictures in advance.
    static void preload(const List<Ref<Rating>>& ratings);
    void show(const Rating& rating, int combo) const;

private:
    Ref<FlxSprite> popUp(const std::string& image, double gravity, int slowest, int quickest) const;
};
