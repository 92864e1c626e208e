// The panel for listening to a song in the free play menu. It shows title, time and playback rate, and
// handles the keys that seek, restart the song or change the playback rate. FreeplayState loads and starts
// the song.
#pragma once

#include "flixel/group/FlxTypedGroup.h"

class Controls;
class FlxBar;
class FlxSound;
class FlxSprite;
class FlxText;
class MusicBeatState;

class MusicPlayer final : public FlxTypedGroup {
public:
    static const Class& classTable();
    void init(const Ref<MusicBeatState>& instance);

    // The vocal tracks of the song that is played, or null. Scripts see these as statics of FreeplayState.
    static Ref<FlxSound> vocals, opponentVocals;

    Ref<MusicBeatState> instance;
    Ref<Controls> controls;
    // The menu sets these functions. `songName` returns the song's name. `onSwitch` is called with true when
    // this panel is shown, and with false when it is hidden.
    Function<std::string()> songName;
    Function<void(bool)> onSwitch;
    double left = 0; // left edge of the space for the panel, in pixels

    bool playing() const;
    bool playingMusic = false; // call switchPlayMusic() after changing this
    double curTime = 0;        // position while seeking, in milliseconds
    Ref<FlxSprite> songBG, playbackBG;
    Ref<FlxText> songTxt, timeTxt, playbackTxt;
    List<Ref<FlxText>> playbackSymbols;
    Ref<FlxBar> progressBar;
    bool wasPlaying = false;  // the song was playing when the player began to seek
    double holdPitchTime = 0; // seconds for which up or down has been held
    double playbackRate() const { return playbackRate_; }
    double set_playbackRate(double rate);

    void switchPlayMusic();
    void pauseOrResume(bool resume = false);
    void setVocalsTime(double time);
    void setPlaybackRate(); // applies `playbackRate` to the music and the voices
    void positionSong();
    void updateTimeTxt();
    void updatePlaybackTxt();
    void update(double elapsed) override;
    void destroy() override;

private:
    Ref<FlxText> addText(double x, double y, const std::string& text);
    Ref<FlxSprite> addBackdrop(double x);
    void showTitle(const std::string& title);
    void seek(double elapsed);
    void changeRate(double elapsed);
    void syncVocals();

    double holdTime_ = 0; // seconds for which left or right has been held
    double playbackRate_ = 1;
};
