#include "backend/ClientPrefs.h"
#include "backend/CoolUtil.h"
#include "backend/Paths.h"
#include "backend/Rating.h"
#include "backend/ui/Label.h"
#include "flixel/FlxG.h"
#include "flixel/group/FlxSpriteGroup.h"
#include "flixel/tweens/FlxTween.h"
#include "kelvolua/HookAnswer.h"
#include "objects/Bar.h"
#include "objects/Character.h"
#include "objects/HealthIcon.h"
#include "objects/HitPopUps.h"
#include "objects/SongCard.h"
#include "states/PlayState.h"

#include <cmath>

// Below 1 the first bound above the accuracy counts; the last name is for a perfect run.
List<Value> PlayState::ratingStuff = [] {
    const std::pair<const char*, double> names[] = {
        {"You Suck!", 0.2}, {"Shit", 0.4}, {"Bad", 0.5},   {"Bruh", 0.6}, {"Meh", 0.69},
        {"Nice", 0.7},      {"Good", 0.8}, {"Great", 0.9}, {"Sick!", 1},  {"Perfect!!", 1}};
    List<Value> pairs;
    for (const auto& [name, bound] : names) pairs.push(List<Value>(name, bound));
    return pairs;
}();

// From the bottom up: pop-ups, texts and bars, notes.
void PlayState::createLayers() {
    uiGroup = make<FlxSpriteGroup>();
    comboGroup = make<FlxSpriteGroup>();
    noteGroup = make<FlxTypedGroup>();
    add(comboGroup);
    add(uiGroup);
    add(noteGroup);
}

void PlayState::createTimeDisplay() {
    const auto& settings = *ClientPrefs::data;
    const bool isShown = settings.timeBarType != "Disabled";
    const bool isName = settings.timeBarType == "Song Name";
    updateTime = isShown;
    timeTxt =
        makeLabel(CurrentSong::STRUM_X + FlxG::width * 0.5 - 248, 19, 400, "", 32, TextAlign::Center, 2);
    timeTxt->set_alpha(0);
    timeTxt->set_visible(isShown);
    if (settings.downScroll) timeTxt->set_y(FlxG::height - 44);
    if (isName) timeTxt->set_text(CurrentSong::chart().song());

    const Ref<PlayState> self = this;
    timeBar = make<Bar>(
        0, timeTxt->y() + timeTxt->height() * 0.25, "normalUI/timeBar", [self] { return self->songPercent; },
        0, 1);
    timeBar->scrollFactor.set(0, 0);
    timeBar->screenCenter(FlxAxes::X);
    timeBar->set_alpha(0);
    timeBar->set_visible(isShown);
    uiGroup->add(timeBar);
    uiGroup->add(timeTxt);
    noteGroup->add(strumLineNotes);
    if (isName) {
        timeTxt->set_size(24);
        timeTxt->set_y(timeTxt->y() + 3);
    }
}

void PlayState::createHealthDisplay() {
    const auto& settings = *ClientPrefs::data;
    const auto show = [&](const Ref<FlxSprite>& sprite) {
        sprite->set_visible(!settings.hideHud);
        sprite->set_alpha(settings.healthBarAlpha);
        uiGroup->add(sprite);
    };
    const Ref<PlayState> self = this;
    healthBar = make<Bar>(
        0, FlxG::height * (settings.downScroll ? 0.11 : 0.89), "normalUI/healthBar",
        [self] { return self->health(); }, 0, 2);
    healthBar->screenCenter(FlxAxes::X);
    healthBar->set_leftToRight(false);
    healthBar->scrollFactor.set(0, 0);
    reloadHealthBarColors();
    show(healthBar);

    const auto createIcon = [&](const Ref<Character>& character, bool isPlayer) {
        const auto icon = make<HealthIcon>(character ? character->healthIcon : std::nullopt, isPlayer);
        icon->set_y(healthBar->y() - 75);
        show(icon);
        return icon;
    };
    iconP1 = createIcon(boyfriend, true);
    iconP2 = createIcon(dad, false);

    scoreTxt = makeLabel(0, healthBar->y() + 40, FlxG::width, "", 20, TextAlign::Center, 1.25);
    scoreTxt->set_visible(!settings.hideHud);
    updateScore(false);
    uiGroup->add(scoreTxt);
}

void PlayState::createSongCard() {
    hasMetadata = bool(metadata);
    if (!hasMetadata || metadata["card"].isNull()) return;
    card = make<SongCard>(0, 0, metadata);
    card->screenCenter(FlxAxes::Y);
    card->set_cameras({camHigh});
    card->set_x(-card->width());
    add(card);
}

void PlayState::createBotplayText() {
    const double below = ClientPrefs::data->downScroll ? 70 : -90;
    botplayTxt =
        makeLabel(400, healthBar->y() + below, FlxG::width - 800, "BOTPLAY", 32, TextAlign::Center, 1.25);
    botplayTxt->set_visible(cpuControlled);
    uiGroup->add(botplayTxt);
    uiGroup->set_cameras({camHUD});
    noteGroup->set_cameras({camHUD});
    comboGroup->set_cameras({camHUD});
}

void PlayState::cachePopUpScore() { HitPopUps::load(ratingsData); }

void PlayState::RecalculateRating(bool badHit) {
    bindFunctions();
    setOnScripts("score", songScore);
    setOnScripts("misses", songMisses);
    setOnScripts("hits", songHits);
    setOnScripts("combo", combo);
    if (callOnScripts("onRecalculateRating", nullptr, true) != HookAnswer::Stop) {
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
    setOnScripts("rating", ratingPercent);
    setOnScripts("ratingName", ratingName);
    setOnScripts("ratingFC", ratingFC);
    setOnScripts("totalPlayed", totalPlayed);
    setOnScripts("totalNotesHit", totalNotesHit);
    updateScore(badHit);
}

void PlayState::classifyRun() {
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
    if (callOnScripts("preUpdateScore", {badHit}, true) == HookAnswer::Stop) return;
    updateScoreText();
    if (!badHit && !cpuControlled) doScoreBop();
    callOnScripts("onUpdateScore", {badHit});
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

void PlayState::easeIcons(double elapsed) {
    const double rest = std::exp(-elapsed * 9 * playbackRate());
    for (const Ref<HealthIcon>& icon : {iconP1, iconP2}) {
        const double scale = 1 + (icon->scale.x() - 1) * rest;
        icon->scale.set(scale, scale);
        icon->updateHitbox();
    }
}

void PlayState::placeIcons() {
    iconP1->set_x(healthBar->barCenter + (150 * iconP1->scale.x() - 150) / 2 - 26);
    iconP2->set_x(healthBar->barCenter - 150 * iconP2->scale.x() / 2 - 52);
}
