#include "objects/HitPopUps.h"

#include "backend/ClientPrefs.h"
#include "backend/Conductor.h"
#include "backend/CurrentSong.h"
#include "backend/Paths.h"
#include "backend/Rating.h"
#include "flixel/FlxG.h"
#include "flixel/math/FlxRandom.h"
#include "flixel/tweens/FlxTween.h"

#include <cmath>

std::string uiImage(const std::string& name) {
    return (CurrentSong::stageUI == "normal" ? "normal" : CurrentSong::uiPrefix) + "UI/" + name +
           CurrentSong::uiPostfix;
}

// Returns the position of a pop-up, moved by the player's offset. `setting` is the index of the offset's x
// value in `comboOffset`; its y value follows. Pop-ups are scaled later, but are centred vertically by their
// unscaled size.
static NumberPair placeOf(const FlxSprite& picture, double x, double y, int setting) {
    const List<int>& offset = ClientPrefs::data->comboOffset; // missing values are read as 0
    return {x + offset[setting], (FlxG::height - picture.frameHeight()) / 2. + y - offset[setting + 1]};
}
NumberPair ratingPlace(const FlxSprite& picture, double left) { return placeOf(picture, left - 40, -60, 0); }
NumberPair digitPlace(const FlxSprite& picture, double left) { return placeOf(picture, left - 60, 55, 2); }

void HitPopUps::preload(const List<Ref<Rating>>& ratings) {
    for (const Ref<Rating>& rating : ratings) Paths::image(uiImage(rating->image));
    Paths::image(uiImage("combo"));
    for (int digit = 0; digit < 10; ++digit) Paths::image(uiImage("num" + std::to_string(digit)));
}

static void drop(const Ref<FlxSpriteGroup>& group, const Ref<FlxSprite>& sprite) {
    group->remove(sprite, true);
    sprite->destroy();
}

// Creates a picture in the middle of the screen that jumps up and falls down.
Ref<FlxSprite> HitPopUps::popUp(const std::string& image, double gravity, int slowest, int quickest) const {
    const auto& settings = *ClientPrefs::data;
    const auto sprite = make<FlxSprite>(0, 0, Paths::image(uiImage(image)));
    sprite->screenCenter();
    sprite->acceleration.set_y(gravity * rate * rate);
    sprite->velocity.set_y(-FlxG::random->Int(slowest, quickest) * rate);
    sprite->set_visible(!settings.hideHud);
    sprite->set_antialiasing(CurrentSong::stageUI == "normal" ? settings.antialiasing
                                                              : !CurrentSong::isPixelStage());
    return sprite;
}

void HitPopUps::show(const Rating& rating, int combo) const {
    if (!ClientPrefs::data->comboStacking) group->each<FlxSprite>([&](FlxSprite& old) { drop(group, &old); });
    const bool isPixel = CurrentSong::isPixelStage();
    const double pixelZoom = CurrentSong::daPixelZoom;
    const double left = FlxG::width * 0.35;
    const List<int>& offset = ClientPrefs::data->comboOffset;
    const auto gravity = [] { return FlxG::random->Int(200, 300); };
    const auto fade = [&](const Ref<FlxSprite>& sprite, double beats, const auto& onComplete) {
        FlxTween::tween(sprite, {{"alpha", 0.0}}, 0.2 / rate,
                        {.startDelay = Conductor::crochet * 0.001 * beats / rate, .onComplete = onComplete});
    };
    const auto shrink = [&](const Ref<FlxSprite>& sprite, double from, double to) {
        sprite->scale.set(from, from);
        FlxTween::tween(sprite, {{"scale.x", to}, {"scale.y", to}}, 0.5, {.ease = FlxEase::expoOut});
    };

    const Ref<FlxSprite> judgement = popUp(rating.image, 550, 140, 175);
    const NumberPair ratingAt = ratingPlace(*judgement, left);
    judgement->setPosition(ratingAt.x, ratingAt.y);
    judgement->velocity.set_x(-FlxG::random->Int(0, 10) * rate);
    judgement->set_visible(judgement->visible() && showsRating);
    const Ref<FlxSprite> comboWord = popUp("combo", gravity(), 140, 160);
    comboWord->setPosition(left + offset[0], comboWord->y() + 60 - offset[1]);
    comboWord->velocity.set_x(FlxG::random->Int(1, 10) * rate);
    comboWord->set_visible(comboWord->visible() && showsWord);
    group->add(judgement);
    for (const Ref<FlxSprite>& sprite : {judgement, comboWord}) {
        sprite->setGraphicSize(std::trunc(sprite->width() * (isPixel ? pixelZoom * 0.85 : 0.7)));
        sprite->updateHitbox();
    }
    if (!isPixel) shrink(judgement, 0.785, 0.7);
    if (showsWord) group->add(comboWord);

    std::string digits = std::to_string(combo);
    digits.insert(0, 3 - std::min<std::size_t>(3, digits.size()), '0');
    double right = 0;
    for (std::size_t i = 0; i < digits.size(); ++i) {
        const Ref<FlxSprite> digit = popUp(std::string("num") + digits[i], gravity(), 140, 160);
        const NumberPair at = digitPlace(*digit, left);
        digit->setPosition(at.x + digitDistance * double(i), at.y);
        digit->velocity.set_x(FlxG::random->Float(-5, 5) * rate);
        digit->setGraphicSize(std::trunc(digit->width() * (isPixel ? pixelZoom : 0.5)));
        digit->updateHitbox();
        if (showsDigits) group->add(digit);
        if (isPixel)
            digit->scale.set(6, 6);
        else
            shrink(digit, 0.6, 0.5);
        fade(digit, 2, [group = group, digit](const Ref<FlxTween>&) { drop(group, digit); });
        right = std::max(right, digit->x());
    }
    comboWord->set_x(right + 50);
    fade(judgement, 1, nullptr);
    fade(comboWord, 2, [group = group, judgement, comboWord](const Ref<FlxTween>&) {
        drop(group, comboWord);
        drop(group, judgement);
    });
}
