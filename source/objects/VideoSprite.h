// A video that fills the screen. It is destroyed when it ends or is skipped.
#pragma once

#include "flixel/group/FlxSpriteGroup.h"

class FlxPieDial;
class FlxVideoSprite;

class VideoSprite final : public FlxSpriteGroup {
public:
    static const Class& classTable();
    // With `isWaiting`, the video is part of a running song, so there is no black background.
    void init(const std::string& videoName, bool isWaiting, bool canSkip = false, bool shouldLoop = false);

    // Called once when this sprite is destroyed, for example at the end of the video. Not called if the
    // player skips the video.
    Function<void()> finishCallback;
    Function<void()> onSkip;
    Ref<FlxVideoSprite> videoSprite;
    Ref<FlxSprite> cover;
    std::string videoName; // path of the file
    bool waiting = false;
    bool didPlay = false; // not used by the game, only by scripts
    bool alreadyDestroyed = false;

    // The constructor only loads the video. Call this to start it.
    void play();
    void pause();
    void resume();

    // Whether the player can skip the video by holding "accept" for `_timeToSkip` seconds.
    bool canSkip() const { return canSkip_; }
    bool set_canSkip(bool canSkip);
    double _timeToSkip = 0.00001;
    double holdingTime = 0;
    Ref<FlxPieDial> skipSprite;
    void updateSkipAlpha();

    void update(double elapsed) override;
    void destroy() override;

private:
    void skip();

    bool canSkip_ = false;
    bool isBroken_ = false;
};
