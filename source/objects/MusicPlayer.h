// Lets the player listen to a song in the menu: the panel with title, time and speed, and the keys for them.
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

    // The vocal tracks that go with the music, if any. Scripts find them as statics of the song list.
    static Ref<FlxSound> vocals, opponentVocals;

    Ref<MusicBeatState> instance;
    Ref<Controls> controls;
    // What the screen gives: the song's name, and a function that hears whether this shows.
    Function<std::string()> songName;
    Function<void(bool)> onSwitch;
    double left = 0; // where the room for the panel begins

    bool playing() const;
    bool playingMusic = false; // call switchPlayMusic() after a change
    double curTime = 0;        // where a search is, in milliseconds
    Ref<FlxSprite> songBG, playbackBG;
    Ref<FlxText> songTxt, timeTxt, playbackTxt;
    List<Ref<FlxText>> playbackSymbols;
    Ref<FlxBar> progressBar;
    bool wasPlaying = false; // before the search
    double holdPitchTime = 0;
    double playbackRate() const { return playbackRate_; }
    double set_playbackRate(double rate);

    void switchPlayMusic();
    void pauseOrResume(bool resume = false);
    void setVocalsTime(double time);
    void setPlaybackRate(); // lets it be heard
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
    void keepTogether();

    double holdTime_ = 0; // of a search key
    double playbackRate_ = 1;
};
