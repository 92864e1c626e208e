// Shown when the player has lost: plays the song's game-over video, and then restarts the song.
#pragma once

#include "backend/MusicBeatSubstate.h"

class FlxSprite;
class FlxVideoSprite;

class GameOverSubstate final : public MusicBeatSubstate {
public:
    static const Class& classTable();
    static Ref<GameOverSubstate> instance; // null while this substate isn't open
    static double deathDelay;              // seconds between losing and this substate

    Ref<FlxVideoSprite> videoCutscene;
    Record data{nullptr}; // the song's metadata
    Ref<FlxCamera> camOver;
    Ref<FlxSprite> blackScreen;
    bool isEnding = false; // the song is about to restart
    bool noVid = false;

    void startVideo(const std::string& name);
    void endBullshit();
    // Not used by the game, only by scripts.
    void coolStartDeath(double volume = 1);

    void create() override;
    void update(double elapsed) override;
    void destroy() override;

private:
    Ref<FlxSprite> addCover(double alpha);
    std::string chooseVideo() const; // empty: no video
    void removeVideo();
};
