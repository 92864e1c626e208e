#include "backend/ClientPrefs.h"
#include "backend/Conductor.h"
#include "backend/Paths.h"
#include "backend/Rating.h"
#include "flixel/FlxG.h"
#include "flixel/group/FlxSpriteGroup.h"
#include "flixel/math/FlxRandom.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/tweens/FlxTween.h"
#include "objects/Note.h"
#include "states/PlayState.h"

#include <cmath>

void PlayState::popUpScore(const Ref<Note>& note) {
    vocals->set_volume(1);
    if (!ClientPrefs::data->comboStacking)
        comboGroup->each<FlxSprite>([&](FlxSprite& old) { dropPopUp(&old); });
    showHit(*judge(note));
}

Ref<Rating> PlayState::judge(const Ref<Note>& note) {
    const double difference =
        std::abs(note->strumTime - Conductor::songPosition + ClientPrefs::data->ratingOffset);
    const Ref<Rating> rating = Conductor::judgeNote(ratingsData, difference / playbackRate());
    totalNotesHit += rating->ratingMod;
    note->ratingMod = rating->ratingMod;
    note->rating = rating->name;
    if (!note->ratingDisabled) ++rating->hits;
    if (rating->noteSplash && !note->noteSplashData()["disabled"].toBool()) spawnNoteSplashOnNote(note);
    if (practiceMode || cpuControlled) return rating;

    songScore += rating->score;
    if (!note->ratingDisabled) {
        ++songHits;
        ++totalPlayed;
        RecalculateRating();
    }
    return rating;
}

void PlayState::dropPopUp(const Ref<FlxSprite>& sprite) {
    comboGroup->remove(sprite, true);
    sprite->destroy();
}

// A picture that jumps up from the middle of the screen and falls.
Ref<FlxSprite> PlayState::throwPopUp(const std::string& image, double gravity, int slowest, int quickest) {
    const auto& settings = *ClientPrefs::data;
    const auto sprite = make<FlxSprite>(0, 0, Paths::image(uiImage(image)));
    sprite->screenCenter();
    sprite->acceleration.set_y(gravity * playbackRate() * playbackRate());
    sprite->velocity.set_y(-FlxG::random->Int(slowest, quickest) * playbackRate());
    sprite->set_visible(!settings.hideHud);
    sprite->set_antialiasing(CurrentSong::stageUI == "normal" ? settings.antialiasing
                                                              : !CurrentSong::isPixelStage());
    return sprite;
}

void PlayState::showHit(const Rating& rating) {
    const bool isPixel = CurrentSong::isPixelStage();
    const double rate = playbackRate(), pixelZoom = CurrentSong::daPixelZoom;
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

    const Ref<FlxSprite> judgement = throwPopUp(rating.image, 550, 140, 175);
    judgement->setPosition(left - 40 + offset[0], judgement->y() - 60 - offset[1]);
    judgement->velocity.set_x(-FlxG::random->Int(0, 10) * rate);
    judgement->set_visible(judgement->visible() && showRating);
    const Ref<FlxSprite> comboWord = throwPopUp("combo", gravity(), 140, 160);
    comboWord->setPosition(left + offset[0], comboWord->y() + 60 - offset[1]);
    comboWord->velocity.set_x(FlxG::random->Int(1, 10) * rate);
    comboWord->set_visible(comboWord->visible() && showCombo);
    comboGroup->add(judgement);
    for (const Ref<FlxSprite>& sprite : {judgement, comboWord}) {
        sprite->setGraphicSize(std::trunc(sprite->width() * (isPixel ? pixelZoom * 0.85 : 0.7)));
        sprite->updateHitbox();
    }
    if (!isPixel) shrink(judgement, 0.785, 0.7);
    if (showCombo) comboGroup->add(comboWord);

    const Ref<PlayState> self = this;
    std::string digits = std::to_string(combo);
    digits.insert(0, 3 - std::min<std::size_t>(3, digits.size()), '0');
    double right = 0;
    for (std::size_t i = 0; i < digits.size(); ++i) {
        const Ref<FlxSprite> digit = throwPopUp(std::string("num") + digits[i], gravity(), 140, 160);
        digit->setPosition(left + 43. * double(i) - 60 + offset[2], digit->y() + 55 - offset[3]);
        digit->velocity.set_x(FlxG::random->Float(-5, 5) * rate);
        digit->setGraphicSize(std::trunc(digit->width() * (isPixel ? pixelZoom : 0.5)));
        digit->updateHitbox();
        if (showComboNum) comboGroup->add(digit);
        if (isPixel)
            digit->scale.set(6, 6);
        else
            shrink(digit, 0.6, 0.5);
        fade(digit, 2, [self, digit](const Ref<FlxTween>&) { self->dropPopUp(digit); });
        right = std::max(right, digit->x());
    }
    comboWord->set_x(right + 50);
    fade(judgement, 1, nullptr);
    fade(comboWord, 2, [self, judgement, comboWord](const Ref<FlxTween>&) {
        self->dropPopUp(comboWord);
        self->dropPopUp(judgement);
    });
}
