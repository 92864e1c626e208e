// Plays the song's game-over video over a dead player's song, then starts the song again.
#pragma once

#include "backend/MusicBeatSubstate.h"

class FlxSprite;
class FlxVideoSprite;

class GameOverSubstate final : public MusicBeatSubstate {
public:
    static const Class& classTable();
    static Ref<GameOverSubstate> instance; // while there is one
    static double deathDelay;              // seconds from the death to this screen

    Ref<FlxVideoSprite> videoCutscene;
    Record data{nullptr}; // the song's metadata
    Ref<FlxCamera> camOver;
    Ref<FlxSprite> blackScreen;
    bool isEnding = false; // the song is about to start again
    bool noVid = false;

    void startVideo(const std::string& name);
    void endBullshit();
    // Only scripts call this.
    void coolStartDeath(double volume = 1);

    void create() override;
    void update(double elapsed) override;
    void destroy() override;

private:
    Ref<FlxSprite> addCover(double alpha);
    std::string chooseVideo() const; // empty: none
    void removeVideo();
};
