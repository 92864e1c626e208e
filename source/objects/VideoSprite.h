// A film over the whole screen that ends by itself or is skipped, and then is gone.
#pragma once

#include "flixel/group/FlxSpriteGroup.h"

class FlxPieDial;
class FlxVideoSprite;

class VideoSprite final : public FlxSpriteGroup {
public:
    static const Class& classTable();
    // One that is waiting plays during the song and covers nothing behind it.
    void init(const std::string& videoName, bool isWaiting, bool canSkip = false, bool shouldLoop = false);

    Function<void()> finishCallback; // once, unless the film is skipped
    Function<void()> onSkip;
    Ref<FlxVideoSprite> videoSprite;
    Ref<FlxSprite> cover;
    std::string videoName; // the path
    bool waiting = false;
    bool didPlay = false; // for scripts
    bool alreadyDestroyed = false;

    // The film is only loaded at first.
    void play();
    void pause();
    void resume();

    // By holding "accept" for some time, in seconds.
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
