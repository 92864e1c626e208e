#include "backend/KelvoCamera.h"

#include "flixel/FlxSprite.h"

#include <cmath>

const Class& KelvoCamera::classTable() {
    static const Class& table = define<KelvoCamera, FlxCamera>("backend.KelvoCamera")
                                    .constructor<double, double, int, int, double>({0, 0, 0, 0, 0})
                                    .method("update", &KelvoCamera::update)
                                    .method("updateFollowDelta", &KelvoCamera::updateFollowDelta, {0});
    return table;
}

void KelvoCamera::update(double elapsed) {
    if (target) updateFollowDelta(elapsed);
    updateScroll();
    updateFlash(elapsed);
    updateFade(elapsed);
    updateFlashSpritePosition();
    updateShake(elapsed);
}

void KelvoCamera::updateFollowDelta(double elapsed) {
    if (!deadzone) {
        target->getMidpoint(&_point);
        _scrollTarget.set(_point.x() + targetOffset.x() - 0.5 * width(),
                          _point.y() + targetOffset.y() - 0.5 * height());
    } else {
        if (style == FlxCameraFollowStyle::ScreenByScreen)
            aimByScreens();
        else
            aimWithinDeadzone();
        if (target.as<FlxSprite>()) lookAhead();
    }
    const double part = 1 - std::exp(-60 * elapsed * followLerp_);
    scroll.set(scroll.x() + part * (_scrollTarget.x() - scroll.x()),
               scroll.y() + part * (_scrollTarget.y() - scroll.y()));
}

// When the target leaves the view, the camera moves on by the size of the view.
void KelvoCamera::aimByScreens() {
    const auto aim = [](double place, double size, double scroll, double view, double margin) {
        if (place >= scroll + view - margin) return view - 2 * margin;
        if (place + size < scroll + margin) return 2 * margin - view;
        return 0.0;
    };
    const double x = target->x() + targetOffset.x(), y = target->y() + targetOffset.y();
    _scrollTarget.set(_scrollTarget.x() + aim(x, target->width(), scroll.x(), width(), viewMarginX()),
                      _scrollTarget.y() + aim(y, target->height(), scroll.y(), height(), viewMarginY()));
    bindScrollPos(&_scrollTarget);
}

void KelvoCamera::aimWithinDeadzone() {
    const auto aim = [](double aimed, double place, double size, double zone, double zoneSize) {
        return std::max(std::min(aimed, place - zone), place + size - zone - zoneSize);
    };
    const double x = target->x() + targetOffset.x(), y = target->y() + targetOffset.y();
    _scrollTarget.set(aim(_scrollTarget.x(), x, target->width(), deadzone->x, deadzone->width),
                      aim(_scrollTarget.y(), y, target->height(), deadzone->y, deadzone->height));
}

void KelvoCamera::lookAhead() {
    if (!_lastTargetPosition) _lastTargetPosition = make<FlxPoint>(target->x(), target->y());
    _scrollTarget.set(_scrollTarget.x() + (target->x() - _lastTargetPosition->x()) * followLead.x(),
                      _scrollTarget.y() + (target->y() - _lastTargetPosition->y()) * followLead.y());
    _lastTargetPosition->set(target->x(), target->y());
}
