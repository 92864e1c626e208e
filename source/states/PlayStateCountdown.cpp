// The part of PlayState that shows the receptors and runs the countdown.
#include "backend/BaseStage.h"
#include "backend/ClientPrefs.h"
#include "backend/Conductor.h"
#include "backend/Countdown.h"
#include "backend/Paths.h"
#include "flixel/FlxG.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/tweens/FlxTween.h"
#include "flixel/util/FlxTimer.h"
#include "kelvolua/HookAnswer.h"
#include "objects/HitPopUps.h"
#include "objects/Note.h"
#include "objects/StrumNote.h"
#include "states/PlayState.h"

#include <cmath>

namespace {
// The picture and the sound of each tick.
struct Tick {
    const char* image;
    const char* sound;
    Countdown value;
};
constexpr Tick ticks[] = {{nullptr, "intro3", Countdown::Three},
                          {"ready", "intro2", Countdown::Two},
                          {"set", "intro1", Countdown::One},
                          {"go", "introGo", Countdown::Go},
                          {nullptr, nullptr, Countdown::Start}};

std::string imageOf(const Tick& tick) {
    const bool isPixelGo = CurrentSong::stageUI == "pixel" && tick.value == Countdown::Go;
    return uiImage(isPixelGo ? "date" : tick.image);
}
}

void PlayState::cacheCountdown() {
    for (const Tick& tick : ticks) {
        if (tick.image) Paths::image(imageOf(tick));
        if (tick.sound) Paths::sound(tick.sound + introSoundsSuffix);
    }
}

bool PlayState::startCountdown() {
    if (startedCountdown) {
        scripts.call("onStartCountdown");
        return false;
    }
    CurrentSong::seenCutscene = true;
    inCutscene = false;
    const std::string answer = scripts.call("onStartCountdown", nullptr, true);
    // The hook may have called startCountdown() itself.
    if (answer == HookAnswer::Stop || startedCountdown) return true;

    if (skipCountdown || CurrentSong::startOnTime > 0) skipArrowStartTween = true;
    canPause = true;
    generateStaticArrows(0);
    generateStaticArrows(1);
    const auto publish = [&](const Ref<FlxTypedGroup>& receptors, const std::string& variable) {
        for (int lane = 0; lane < receptors->length(); ++lane) {
            const Ref<StrumNote> receptor = receptors->at<StrumNote>(lane);
            scripts.set(variable + "X" + std::to_string(lane), receptor->x());
            scripts.set(variable + "Y" + std::to_string(lane), receptor->y());
        }
    };
    publish(playerStrums, "defaultPlayerStrum");
    publish(opponentStrums, "defaultOpponentStrum");

    startedCountdown = true;
    // The sound card plays the countdown with a delay, so the clock starts earlier by that delay.
    Conductor::songPosition = Conductor::offset - Conductor::crochet * 5 - SongClock::lead(playbackRate());
    scripts.set("startedCountdown", true);
    scripts.call("onCountdownStarted");

    // Only set the clock here. update() calls startSong() when the clock reaches the start of the song.
    if (CurrentSong::startOnTime > 0) {
        clearNotesBefore(CurrentSong::startOnTime);
        Conductor::songPosition = CurrentSong::startOnTime - 350;
    } else if (skipCountdown) {
        Conductor::songPosition = 0;
    } else {
        moveCameraSection();
        startTimer = make<FlxTimer>();
        const Ref<PlayState> self = this;
        startTimer->start(
            Conductor::crochet / 1000 / playbackRate(),
            [self](const Ref<FlxTimer>& timer) {
                self->tickCountdown(timer->elapsedLoops() - 1, timer->loopsLeft());
            },
            5);
    }
    return true;
}

void PlayState::generateStaticArrows(int player) {
    for (int lane = 0; lane < 4; ++lane) {
        const Ref<StrumNote> receptor = StrumNote::createForLane(lane, player);
        if (!CurrentSong::isStoryMode && !skipArrowStartTween) {
            const double alpha = receptor->alpha();
            receptor->set_alpha(0);
            FlxTween::tween(receptor, {{"alpha", alpha}}, 1,
                            {.ease = FlxEase::circOut, .startDelay = 0.5 + 0.2 * lane});
        }
        (player == 1 ? playerStrums : opponentStrums)->add(receptor);
        strumLineNotes->add(receptor);
    }
}

void PlayState::tickCountdown(int number, int ticksLeft) {
    characterBopper(ticksLeft);
    const Tick tick = number >= 0 && number < 5 ? ticks[number] : Tick{nullptr, nullptr, Countdown::Three};
    if (tick.image) {
        const bool isSmooth = ClientPrefs::data->antialiasing && !CurrentSong::isPixelStage();
        Ref<FlxSprite>* const holders[] = {&countdownReady, &countdownSet, &countdownGo};
        *holders[number - 1] = createCountdownSprite(imageOf(tick), isSmooth);
    }
    if (tick.sound) FlxG::sound->play(Paths::sound(tick.sound + introSoundsSuffix), 0.6);
    if (!skipArrowStartTween) showNotes();

    stagesFunc([&](const Ref<BaseStage>& stage) { stage->countdownTick(tick.value, number); });
    scripts.callOnLuas("onCountdownTick", {number});
    scripts.callOnHScript("onCountdownTick", {tick.value, number});
}

// Makes the notes visible during the countdown. Otherwise, they would copy the alpha of their receptors,
// which are still fading in.
void PlayState::showNotes() {
    const auto& settings = *ClientPrefs::data;
    notes->each<Note>([&](Note& note) {
        if (!note.alive() || (!note.mustPress && !settings.opponentStrums)) return;
        note.copyAlpha = false;
        note.set_alpha(note.multAlpha * (settings.middleScroll && !note.mustPress ? 0.35 : 1));
    });
}

Ref<FlxSprite> PlayState::createCountdownSprite(const std::string& image, bool antialiasing) {
    const auto sprite = make<FlxSprite>(0, 0, Paths::image(image));
    sprite->set_cameras({camHUD});
    sprite->scrollFactor.set(0, 0);
    sprite->updateHitbox();
    if (CurrentSong::isPixelStage())
        sprite->setGraphicSize(std::trunc(sprite->width() * CurrentSong::daPixelZoom));
    sprite->screenCenter();
    sprite->set_antialiasing(antialiasing);
    insert(int(members.indexOf(noteGroup)), sprite);

    const Ref<PlayState> self = this;
    FlxTween::tween(sprite, {{"alpha", 0.0}}, Conductor::crochet / 1000,
                    {.ease = FlxEase::cubeInOut, .onComplete = [self, sprite](const Ref<FlxTween>&) {
                         self->remove(sprite, true);
                         sprite->destroy();
                     }});
    return sprite;
}
