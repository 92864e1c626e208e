#include "objects/MusicPlayer.h"

#include "backend/ClientPrefs.h"
#include "backend/Controls.h"
#include "backend/Language.h"
#include "backend/MusicBeatState.h"
#include "backend/ui/KeyRepeat.h"
#include "backend/ui/Label.h"
#include "core/Numbers.h"
#include "flixel/FlxG.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/ui/FlxBar.h"
#include "flixel/util/FlxStringUtil.h"

#include <cmath>
#include <limits>

Ref<FlxSound> MusicPlayer::vocals, MusicPlayer::opponentVocals;

const Class& MusicPlayer::classTable() {
    using Me = MusicPlayer;
    static const Class& table =
        define<Me, FlxTypedGroup>("objects.MusicPlayer")
            .constructor<Ref<MusicBeatState>>()
            .field("instance", &Me::instance)
            .field("controls", &Me::controls)
            .property("playing", &Me::playing)
            .field("playingMusic", &Me::playingMusic)
            .field("curTime", &Me::curTime)
            .field("songBG", &Me::songBG)
            .field("songTxt", &Me::songTxt)
            .field("timeTxt", &Me::timeTxt)
            .field("progressBar", &Me::progressBar)
            .field("playbackBG", &Me::playbackBG)
            .field("playbackSymbols", &Me::playbackSymbols)
            .field("playbackTxt", &Me::playbackTxt)
            .field("wasPlaying", &Me::wasPlaying)
            .field("holdPitchTime", &Me::holdPitchTime)
            .property("playbackRate", &Me::playbackRate, &Me::set_playbackRate, &Me::playbackRate_)
            .method("switchPlayMusic", &Me::switchPlayMusic)
            .method("pauseOrResume", &Me::pauseOrResume, {false})
            .method("setVocalsTime", &Me::setVocalsTime)
            .method("setPlaybackRate", &Me::setPlaybackRate)
            .method("positionSong", &Me::positionSong)
            .method("updateTimeTxt", &Me::updateTimeTxt)
            .method("updatePlaybackTxt", &Me::updatePlaybackTxt);
    return table;
}

namespace {
constexpr double endless = std::numeric_limits<double>::infinity();

FlxSound& music() { return *FlxG::sound->music; }

template<class F> void eachVocal(F&& visit) {
    for (const Ref<FlxSound>& track : {MusicPlayer::vocals, MusicPlayer::opponentVocals})
        if (track) visit(*track);
}
}

void MusicPlayer::init(const Ref<MusicBeatState>& instance) {
    FlxTypedGroup::init();
    this->instance = instance;
    controls = Controls::instance;
    const double left = FlxG::width * 0.7;
    songBG = addBackdrop(left - 6);
    playbackBG = addBackdrop(left - 6);
    songTxt = addText(left, 5, "");
    timeTxt = addText(left, songTxt->y() + 60, "");
    for (const bool isBelow : {false, true}) {
        const auto symbol = addText(0, 0, "^");
        symbol->set_alignment(TextAlign::Center);
        symbol->set_flipY(isBelow);
        playbackSymbols.push(symbol);
    }
    progressBar =
        make<FlxBar>(timeTxt->x(), timeTxt->y() + timeTxt->height(), FlxBarFillDirection::LeftToRight,
                     int(timeTxt->width()), 8, Value(), "", 0, endless);
    progressBar->createFilledBar(-1, int(0xFF000000));
    add(progressBar);
    playbackTxt = addText(FlxG::width * 0.6, 20, "");
    switchPlayMusic();
}

Ref<FlxSprite> MusicPlayer::addBackdrop(double x) {
    const auto backdrop = make<FlxSprite>(x, 0);
    backdrop->makeGraphic(1, 100, int(0xFF000000));
    backdrop->set_alpha(0.6);
    add(backdrop);
    return backdrop;
}

Ref<FlxText> MusicPlayer::addText(double x, double y, const std::string& text) {
    const auto label = makeLabel(x, y, 0, text, 32, TextAlign::Right);
    add(label);
    return label;
}

bool MusicPlayer::playing() const { return FlxG::sound->music && FlxG::sound->music->playing(); }

void MusicPlayer::switchPlayMusic() {
    FlxG::set_autoPause(!playingMusic && ClientPrefs::data->autoPause);
    set_active(playingMusic);
    set_visible(playingMusic);
    members.walk([this](const Ref<FlxBasic>& member) { member->set_visible(playingMusic); });
    holdPitchTime = holdTime_ = 0;
    playbackRate_ = 1;
    wasPlaying = false;
    updatePlaybackTxt();
    if (playingMusic) {
        progressBar->setRange(0, music().length());
        progressBar->setParent(FlxG::sound->music, "time");
        progressBar->set_numDivisions(1600);
        updateTimeTxt();
        positionSong();
    } else {
        progressBar->setRange(0, endless);
        progressBar->setParent({}, "");
        progressBar->set_numDivisions(0);
    }
    if (onSwitch) onSwitch(playingMusic);
    progressBar->updateBar();
}

void MusicPlayer::update(double elapsed) {
    FlxTypedGroup::update(elapsed);
    if (!playingMusic) return;
    const bool isPaused = !playing() || wasPlaying;
    showTitle(Language::getPhrase(isPaused ? "PLAYING: {1} (PAUSED)" : "PLAYING: {1}", {},
                                  {Value(songName ? songName() : "")}));
    seek(elapsed);
    changeRate(elapsed);
    if (controls->RESET()) {
        set_playbackRate(1);
        setPlaybackRate();
        music().set_time(0);
        setVocalsTime(0);
    }
    if (playing()) syncVocals();
    positionSong();
    updateTimeTxt();
    updatePlaybackTxt();
}

// Shows the title. A long title gets a smaller font, so that it covers neither the playback rate nor the
// mod's name on the left.
void MusicPlayer::showTitle(const std::string& title) {
    if (songTxt->text() == title) return;
    constexpr int size = 32, gaps = 80;
    fitText(*songTxt, title, size, FlxG::width - left - playbackTxt->width() - gaps);
}

// The keys left and right seek by one second at each press, and continuously while held.
void MusicPlayer::seek(double elapsed) {
    const auto go = [this](double time) {
        curTime = std::clamp(time, 0.0, music().length());
        music().set_time(curTime);
        setVocalsTime(curTime);
    };
    for (const double step : {-1000., 1000.}) {
        if (!(step < 0 ? controls->UI_LEFT_P() : controls->UI_RIGHT_P())) continue;
        if (playing()) wasPlaying = true;
        pauseOrResume();
        holdTime_ = 0;
        go(music().time() + step);
    }
    if (controls->UI_LEFT() || controls->UI_RIGHT()) {
        holdTime_ += elapsed;
        if (holdTime_ > 0.5) go(curTime + elapsed * 40000 * (controls->UI_LEFT() ? -1 : 1));
    }
    if (controls->UI_LEFT_R() || controls->UI_RIGHT_R()) {
        go(curTime);
        if (std::exchange(wasPlaying, false)) pauseOrResume(true);
    }
}

void MusicPlayer::changeRate(double elapsed) {
    const auto step = [this](int steps) {
        set_playbackRate(playbackRate_ + 0.05 * steps);
        setPlaybackRate();
    };
    if (controls->UI_UP_P() || controls->UI_DOWN_P()) {
        holdPitchTime = 0;
        step(controls->UI_UP_P() ? 1 : -1);
    }
    if (!controls->UI_UP() && !controls->UI_DOWN()) return;
    if (const int repeats = keyRepeats(holdPitchTime, elapsed, 0.6, 60))
        step(controls->UI_UP() ? repeats : -repeats);
}

// Mutes voices that have ended, and moves the others to the music's time if they differ from it.
void MusicPlayer::syncVocals() {
    const double time = music().time();
    bool isApart = false;
    eachVocal([&](FlxSound& track) {
        const bool isOver = track.length() <= time;
        track.set_volume(isOver ? 0 : 0.8);
        isApart = isApart || (!isOver && std::abs(track.time() - time) >= 25);
    });
    if (!isApart) return;
    pauseOrResume();
    setVocalsTime(time);
    pauseOrResume(true);
}

double MusicPlayer::set_playbackRate(double rate) {
    return playbackRate_ = std::clamp(std::round(rate * 100) / 100, 0.25, 3.0);
}

void MusicPlayer::setPlaybackRate() {
    music().set_pitch(playbackRate_);
    eachVocal([this](FlxSound& track) { track.set_pitch(playbackRate_); });
}

void MusicPlayer::pauseOrResume(bool resume) {
    if (!resume) {
        music().pause();
        eachVocal([](FlxSound& track) { track.pause(); });
        return;
    }
    if (!music().playing()) music().resume();
    eachVocal([](FlxSound& track) {
        if (track.length() > music().time() && !track.playing()) track.resume();
    });
}

void MusicPlayer::setVocalsTime(double time) {
    eachVocal([time](FlxSound& track) {
        if (track.length() > time) track.set_time(time);
    });
}

void MusicPlayer::updateTimeTxt() {
    const auto text = [](double time) { return FlxStringUtil::formatTime(time / 1000); };
    timeTxt->set_text("< " + text(music().time()) + " / " + text(music().length()) + " >");
}

void MusicPlayer::updatePlaybackTxt() {
    std::string text = numberText(playbackRate_);
    const std::size_t point = text.find('.');
    if (point == text.npos)
        text += ".00";
    else if (text.size() - point < 3)
        text += "0";
    playbackTxt->set_text(text + "x");
}

// Puts the title, the bar and the time below each other in the top right corner, with the playback rate on
// their left.
void MusicPlayer::positionSong() {
    const double width = std::max(songTxt->width(), timeTxt->width()), middle = FlxG::width - 6 - width / 2;
    const double rowHeight = timeTxt->height();
    songTxt->setPosition(middle - songTxt->width() / 2, 5 + (rowHeight - songTxt->height()) / 2);
    timeTxt->set_x(middle - timeTxt->width() / 2);
    songBG->scale.set(width + 18, songBG->scale.y());
    songBG->set_x(FlxG::width - songBG->scale.x() / 2);
    progressBar->setGraphicSize(int(width), 5);
    progressBar->setPosition(middle - progressBar->frameWidth() / 2., 5 + rowHeight + 10);

    playbackBG->scale.set(playbackTxt->width() + 30, playbackBG->scale.y());
    playbackBG->set_x(songBG->x() - songBG->scale.x() / 2 - playbackBG->scale.x());
    playbackTxt->setPosition(playbackBG->x() - playbackTxt->width() / 2,
                             (playbackBG->height() - playbackTxt->height()) / 2);
    for (const int side : {0, 1}) {
        const Ref<FlxText> symbol = playbackSymbols[side];
        const double distance = playbackTxt->height() * 0.8;
        symbol->setPosition(playbackBG->x() - symbol->width() / 2,
                            playbackTxt->y() + (side == 0 ? -distance : distance));
    }
}

void MusicPlayer::destroy() {
    instance = nullptr;
    songName = nullptr;
    onSwitch = nullptr;
    FlxTypedGroup::destroy();
}
