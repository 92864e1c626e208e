#include "objects/VideoSprite.h"

#include "backend/ClientPrefs.h"
#include "backend/Controls.h"
#include "core/Log.h"
#include "flixel/FlxG.h"
#include "flixel/FlxState.h"
#include "flixel/addons/display/FlxPieDial.h"
#include "flixel/system/frontEnds/CameraFrontEnd.h"
#include "flixel/util/FlxColor.h"
#include "hxvlc/flixel/FlxVideoSprite.h"

const Class& VideoSprite::classTable() {
    using Me = VideoSprite;
    static const Class& table = define<Me, FlxSpriteGroup>("objects.VideoSprite")
                                    .constructor<std::string, bool, bool, bool>({false, false})
                                    .field("finishCallback", &Me::finishCallback)
                                    .field("onSkip", &Me::onSkip)
                                    .field("_timeToSkip", &Me::_timeToSkip)
                                    .field("holdingTime", &Me::holdingTime)
                                    .field("videoSprite", &Me::videoSprite)
                                    .field("skipSprite", &Me::skipSprite)
                                    .field("cover", &Me::cover)
                                    .property("canSkip", &Me::canSkip, &Me::set_canSkip, &Me::canSkip_)
                                    .field("videoName", &Me::videoName)
                                    .field("waiting", &Me::waiting)
                                    .field("didPlay", &Me::didPlay)
                                    .field("alreadyDestroyed", &Me::alreadyDestroyed)
                                    .method("play", &Me::play)
                                    .method("pause", &Me::pause)
                                    .method("resume", &Me::resume)
                                    .method("updateSkipAlpha", &Me::updateSkipAlpha)
                                    .method("update", &Me::update);
    return table;
}

void VideoSprite::init(const std::string& videoName, bool isWaiting, bool canSkip, bool shouldLoop) {
    FlxSpriteGroup::init();
    this->videoName = videoName;
    scrollFactor.set();
    set_cameras({FlxG::cameras->list.back()});

    waiting = isWaiting;
    if (!waiting) {
        constexpr int overhang = 50; // covers the edges of the screen when the camera shakes
        cover = make<FlxSprite>();
        cover->makeGraphic(1, 1, FlxColor::BLACK);
        cover->setGraphicSize(FlxG::width + 2 * overhang, FlxG::height + 2 * overhang);
        cover->screenCenter();
        add(cover);
    }

    videoSprite = make<FlxVideoSprite>();
    videoSprite->set_antialiasing(ClientPrefs::data->antialiasing);
    add(videoSprite);
    if (canSkip) set_canSkip(true);

    const auto end = [self = Weak<VideoSprite>(this)] {
        if (const Ref<VideoSprite> video = self.lock()) video->destroy();
    };
    // Remove this sprite even if the video can't be played: `onEndReached` is also sent after an error. A
    // looping video ends only after an error.
    Video& film = *videoSprite->bitmap;
    if (shouldLoop)
        film.onEncounteredError.add([end](const std::string&) { end(); });
    else
        film.onEndReached.add(end);
    film.onFormatSetup.add([film = Weak<FlxVideoSprite>(videoSprite)] {
        const Ref<FlxVideoSprite> sprite = film.lock();
        if (!sprite) return;
        sprite->setGraphicSize(FlxG::width);
        sprite->updateHitbox();
        sprite->screenCenter();
    });
    isBroken_ = !videoSprite->load(videoName, shouldLoop ? List<std::string>("input-repeat=65545") : nullptr);
    if (isBroken_) traceWarning("Can't play the video " + videoName);
}

void VideoSprite::play() {
    if (videoSprite) videoSprite->play();
}
void VideoSprite::pause() {
    if (videoSprite) videoSprite->pause();
}
void VideoSprite::resume() {
    if (videoSprite) videoSprite->resume();
}

bool VideoSprite::set_canSkip(bool canSkip) {
    canSkip_ = canSkip;
    if (canSkip && !skipSprite) {
        skipSprite = make<FlxPieDial>(0, 0, 40, FlxColor::WHITE, 40, FlxPieDialShape::Circle, true, 24);
        skipSprite->replaceColor(FlxColor::BLACK, FlxColor::TRANSPARENT);
        skipSprite->setPosition(FlxG::width - (skipSprite->width() + 80),
                                FlxG::height - (skipSprite->height() + 72));
        skipSprite->set_amount(0);
        updateSkipAlpha();
        add(skipSprite);
    } else if (!canSkip && skipSprite) {
        remove(skipSprite);
        skipSprite->destroy();
        skipSprite = nullptr;
    }
    return canSkip;
}

void VideoSprite::updateSkipAlpha() {
    if (!skipSprite) return;
    constexpr double seenFrom = 0.025;
    const double amount = std::clamp(holdingTime / _timeToSkip * (1 + seenFrom), 0.0, 1.0);
    skipSprite->set_amount(amount);
    skipSprite->set_alpha((amount - seenFrom) / (1 - seenFrom));
}

void VideoSprite::update(double elapsed) {
    if (isBroken_) return destroy();
    if (canSkip_) {
        if (Controls::instance->pressed("accept"))
            holdingTime = std::clamp(holdingTime + elapsed, 0.0, _timeToSkip);
        else if (holdingTime > 0)
            holdingTime =
                std::max(0.0, holdingTime + std::clamp(elapsed * 3, 0.0, 1.0) * (-0.1 - holdingTime));
        updateSkipAlpha();
        if (holdingTime >= _timeToSkip) return skip();
    }
    FlxSpriteGroup::update(elapsed);
}

void VideoSprite::skip() {
    trace("Skipped video");
    FlxG::dropJustPressed(); // otherwise the same key press would also pause the song
    if (const auto skipped = onSkip) skipped();
    finishCallback = nullptr;
    // Also notify listeners that scripts have added.
    if (!alreadyDestroyed) videoSprite->bitmap->onEndReached.dispatch();
    destroy();
}

void VideoSprite::destroy() {
    if (std::exchange(alreadyDestroyed, true)) return FlxSpriteGroup::destroy();
    trace("Video destroyed");
    const auto finished = std::exchange(finishCallback, nullptr);
    onSkip = nullptr;
    if (FlxG::state) FlxG::state->remove(this);
    FlxSpriteGroup::destroy();
    cover = nullptr;
    if (finished) finished();
}
