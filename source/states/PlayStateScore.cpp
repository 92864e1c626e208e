// The part of PlayState that keeps the score, the rating and the health.
#include "backend/ClientPrefs.h"
#include "backend/CoolUtil.h"
#include "backend/Rating.h"
#include "flixel/math/FlxMath.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/text/FlxText.h"
#include "flixel/tweens/FlxTween.h"
#include "kelvolua/HookAnswer.h"
#include "objects/Bar.h"
#include "objects/HealthIcon.h"
#include "objects/HitPopUps.h"
#include "objects/Note.h"
#include "objects/NoteRules.h"
#include "states/PlayState.h"

#include <cmath>

// Each name applies to accuracies below its number (0 to 1). The last name is only for an accuracy of 1.
List<Value> PlayState::ratingStuff = [] {
    const std::pair<const char*, double> names[] = {
        {"You Suck!", 0.2}, {"Shit", 0.4}, {"Bad", 0.5},   {"Bruh", 0.6}, {"Meh", 0.69},
        {"Nice", 0.7},      {"Good", 0.8}, {"Great", 0.9}, {"Sick!", 1},  {"Perfect!!", 1}};
    List<Value> pairs;
    for (const auto& [name, bound] : names) pairs.push(List<Value>(name, bound));
    return pairs;
}();

void PlayState::cachePopUpScore() { HitPopUps::preload(ratingsData); }

void PlayState::popUpScore(const Ref<Note>& note) {
    vocals->set_volume(1);
    const HitPopUps popUps{comboGroup, playbackRate(), showRating, showCombo, showComboNum};
    popUps.show(*judge(note), combo);
}

Ref<Rating> PlayState::judge(const Ref<Note>& note) {
    const Ref<Rating> rating = rateHit(note, ratingsData, playbackRate());
    totalNotesHit += rating->ratingMod;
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

void PlayState::RecalculateRating(bool badHit) {
    bindFunctions();
    scripts.set("score", songScore);
    scripts.set("misses", songMisses);
    scripts.set("hits", songHits);
    scripts.set("combo", combo);
    if (scripts.call("onRecalculateRating", nullptr, true) != HookAnswer::Stop) {
        ratingName = "?";
        if (totalPlayed != 0) {
            ratingPercent = std::clamp(totalNotesHit / totalPlayed, 0.0, 1.0);
            const auto isReached = [&](const Value& pair) { return ratingPercent >= pair.at(1).toFloat(); };
            std::size_t grade = 0;
            while (grade + 1 < ratingStuff.size() && isReached(ratingStuff[grade])) ++grade;
            ratingName = ratingStuff[grade].at(0).to<std::string>();
        }
        fullComboFunction();
    }
    scripts.set("rating", ratingPercent);
    scripts.set("ratingName", ratingName);
    scripts.set("ratingFC", ratingFC);
    scripts.set("totalPlayed", totalPlayed);
    scripts.set("totalNotesHit", totalNotesHit);
    updateScore(badHit);
}

void PlayState::updateRatingFC() {
    const auto hits = [&](int index) { return ratingsData[index] ? ratingsData[index]->hits : 0; };
    ratingFC = songMisses >= 10             ? "Clear"
               : songMisses > 0             ? "SDCB"
               : hits(3) > 0 || hits(4) > 0 ? "FC"
               : hits(2) > 0                ? "GFC"
               : hits(1) > 0                ? "SFC"
               : hits(0) > 0                ? "TFC"
                                            : "";
}

void PlayState::showScore(bool badHit) {
    if (scripts.call("preUpdateScore", {badHit}, true) == HookAnswer::Stop) return;
    updateScoreText();
    if (!badHit && !cpuControlled) doScoreBop();
    scripts.call("onUpdateScore", {badHit});
}

void PlayState::writeScore() {
    std::string text = "Score: " + std::to_string(songScore);
    if (!instakillOnMiss) text += " | Misses: " + std::to_string(songMisses);
    text += " | Rating: " + ratingName;
    if (totalPlayed != 0) {
        const double percent = CoolUtil::floorDecimal(ratingPercent * 100, 2);
        text += " (" + Value(percent).toText() + "%) - " + ratingFC;
    }
    scoreTxt->set_text(text);
}

void PlayState::doScoreBop() {
    if (!ClientPrefs::data->scoreZoom) return;
    if (scoreTxtTween) scoreTxtTween->cancel();
    scoreTxt->scale.set(1.075, 1.075);
    const Ref<PlayState> self = this;
    scoreTxtTween =
        FlxTween::tween(scoreTxt, {{"scale.x", 1.0}, {"scale.y", 1.0}}, 0.2,
                        {.onComplete = [self](const Ref<FlxTween>&) { self->scoreTxtTween = nullptr; }});
}

double PlayState::set_health(double health) {
    health_ = FlxMath::roundDecimal(health, 5);
    if (!iconsAnimations || !healthBar || !healthBar->enabled || !healthBar->valueFunction) return health_;
    const auto bound = [&](const char* name) { return healthBar->bounds[name].to<std::optional<double>>(); };
    const double min = bound("min").value_or(0), max = bound("max").value_or(0);
    const double shown = FlxMath::bound(healthBar->valueFunction(), bound("min"), bound("max"));
    const double percent = (shown - min) / (max - min) * 100;
    healthBar->set_percent(std::isfinite(percent) ? percent : 0);
    const auto showMood = [](const Ref<HealthIcon>& icon, bool isLosing) {
        if (const auto mood = icon ? icon->animation->curAnim() : nullptr) mood->set_curFrame(isLosing);
    };
    showMood(iconP1, healthBar->percent() < 20);
    showMood(iconP2, healthBar->percent() > 80);
    return health_;
}
