#include "backend/CustomFadeTransition.h"

#include "backend/Controls.h"
#include "backend/MusicBeatState.h"
#include "flixel/FlxG.h"
#include "flixel/FlxSprite.h"
#include "flixel/system/frontEnds/CameraFrontEnd.h"
#include "openfl/display/BitmapData.h"

#include <cmath>

namespace {
// A gradient from transparent to black, or the reverse. It is stretched when it is drawn, because the view
// may be higher than the largest texture that the graphics card allows.
Ref<BitmapData> gradient(bool growsDown) {
    constexpr int height = 256;
    Image image{1, height, {}};
    for (int y = 0; y < height; ++y)
        image.pixels.push_back(std::uint32_t(growsDown ? y : height - 1 - y) << 24);
    return make<BitmapData>(std::move(image));
}
}

Function<void()> CustomFadeTransition::finishCallback;

const Class& CustomFadeTransition::classTable() {
    using Me = CustomFadeTransition;
    static const Class& table = define<Me, MusicBeatSubstate>("backend.CustomFadeTransition")
                                    .constructor<double, bool>()
                                    .field("isTransIn", &Me::isTransIn)
                                    .field("transBlack", &Me::transBlack)
                                    .field("transGradient", &Me::transGradient)
                                    .field("duration", &Me::duration)
                                    .method("create", &Me::create)
                                    .method("update", &Me::update)
                                    .method("close", &Me::close)
                                    .statics("finishCallback", &finishCallback);
    return table;
}

void CustomFadeTransition::init(double duration, bool isTransIn) {
    this->duration = duration;
    this->isTransIn = isTransIn;
    MusicBeatSubstate::init();
}

double CustomFadeTransition::zoom() const {
    const Ref<FlxCamera> shownOn = camera();
    const double zoom = shownOn ? shownOn->zoom() : 1;
    return std::isfinite(zoom) ? std::max(zoom, 0.001) : 1;
}

void CustomFadeTransition::create() {
    set_cameras({FlxG::cameras->list.back()});
    const double width = std::trunc(FlxG::width / zoom()), height = std::trunc(FlxG::height / zoom());
    const auto addBlack = [&](const Ref<FlxSprite>& sprite, double high) {
        sprite->scale.set(width / sprite->frameWidth(), high / sprite->frameHeight());
        sprite->updateHitbox();
        sprite->scrollFactor.set(0, 0);
        sprite->screenCenter(FlxAxes::X);
        add(sprite);
    };
    transGradient = make<FlxSprite>();
    transGradient->loadGraphic(gradient(isTransIn));
    transGradient->set_antialiasing(true);
    addBlack(transGradient, height);
    transBlack = make<FlxSprite>();
    transBlack->makeGraphic(1, 1, int(0xFF000000));
    addBlack(transBlack, height + 400);

    transGradient->set_y(isTransIn ? -transBlack->height() : -transGradient->height());
    MusicBeatSubstate::create();
}

void CustomFadeTransition::update(double elapsed) {
    MusicBeatSubstate::update(elapsed);
    const double end = transGradient->height() + 50 * zoom();
    const double way = end + FlxG::height * zoom();
    transGradient->set_y(duration > 0 ? transGradient->y() + way * elapsed / duration : end);
    transBlack->set_y(isTransIn ? transGradient->y() + transGradient->height()
                                : transGradient->y() - transBlack->height());
    if (transGradient->y() >= end) close();
}

void CustomFadeTransition::close() {
    if (const Ref<MusicBeatState> screen = _parentState.as<MusicBeatState>()) screen->fadeOut_ = nullptr;
    // Not MusicBeatSubstate::close(), which would take the keyboard focus from a text field on the new
    // screen.
    FlxSubState::close();
    if (const Function<void()> finished = std::exchange(finishCallback, nullptr)) finished();
}
