#include "flixel/input/mouse/FlxMouse.h"

#include "flixel/FlxCamera.h"
#include "flixel/FlxG.h"
#include "flixel/FlxObject.h"
#include "flixel/group/FlxTypedGroup.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cmath>

const Class& FlxMouse::classTable() {
    using Me = FlxMouse;
    static const Class& table =
        define<Me, Object>("flixel.input.mouse.FlxMouse")
            .property("x", &Me::x)
            .property("y", &Me::y)
            .property("screenX", &Me::screenX)
            .property("screenY", &Me::screenY)
            .property("viewX", &Me::screenX)
            .property("viewY", &Me::screenY)
            .property("deltaScreenX", &Me::deltaScreenX)
            .property("deltaScreenY", &Me::deltaScreenY)
            .property("justMoved", &Me::justMoved)
            .property("wheel", &Me::wheel)
            .property("pressed", &Me::is<Left, 1>)
            .property("justPressed", &Me::is<Left, 2>)
            .property("justReleased", &Me::is<Left, -1>)
            .property("released", &Me::is<Left, 0>)
            .property("pressedRight", &Me::is<Right, 1>)
            .property("justPressedRight", &Me::is<Right, 2>)
            .property("justReleasedRight", &Me::is<Right, -1>)
            .property("releasedRight", &Me::is<Right, 0>)
            .property("pressedMiddle", &Me::is<Middle, 1>)
            .property("justPressedMiddle", &Me::is<Middle, 2>)
            .property("justReleasedMiddle", &Me::is<Middle, -1>)
            .property("releasedMiddle", &Me::is<Middle, 0>)
            .property("visible", &Me::visible, &Me::set_visible, &Me::visible_)
            .field("useSystemCursor", &Me::useSystemCursor)
            .method("getScreenPosition", &Me::getScreenPosition, {nullptr, nullptr})
            .method("getPositionInCameraView", &Me::getScreenPosition, {nullptr, nullptr})
            .method("getWorldPosition", &Me::getWorldPosition, {nullptr, nullptr})
            .method("overlaps", &Me::overlaps, {nullptr});
    return table;
}

void FlxMouse::set_visible(bool visible) {
    visible_ = visible;
    SDL_ShowCursor(visible ? SDL_ENABLE : SDL_DISABLE);
}

Ref<FlxPoint> FlxMouse::getScreenPosition(Ref<FlxCamera> camera, Ref<FlxPoint> result) const {
    if (!result) result = make<FlxPoint>();
    if (!camera) camera = FlxG::camera;
    const double zoom = camera->zoom(), halfWidth = camera->width() * 0.5,
                 halfHeight = camera->height() * 0.5;
    result->set((screenX_ - camera->x() - halfWidth) / zoom + halfWidth,
                (screenY_ - camera->y() - halfHeight) / zoom + halfHeight);
    return result;
}

Ref<FlxPoint> FlxMouse::getWorldPosition(Ref<FlxCamera> camera, Ref<FlxPoint> result) const {
    if (!camera) camera = FlxG::camera;
    result = getScreenPosition(camera, result);
    result->add(camera->scroll.x(), camera->scroll.y());
    return result;
}

int FlxMouse::x() const { return int(std::floor(getWorldPosition()->x())); }
int FlxMouse::y() const { return int(std::floor(getWorldPosition()->y())); }

bool FlxMouse::overlaps(Ref<FlxBasic> thing, Ref<FlxCamera> camera) const {
    if (!thing) return false;
    if (const FlxTypedGroup* group = thing->asGroup())
        return std::ranges::any_of(group->members, [&](const Ref<FlxBasic>& member) {
            return member && member->exists() && overlaps(member, camera);
        });
    const Ref<FlxObject> object = thing.as<FlxObject>();
    if (!object) return false;
    if (!camera) camera = object->camera();
    if (!camera) return false;
    const Ref<FlxPoint> pointer = getScreenPosition(camera),
                        corner = object->getScreenPosition(nullptr, camera);
    return pointer->x() >= corner->x() && pointer->x() < corner->x() + object->width() &&
           pointer->y() >= corner->y() && pointer->y() < corner->y() + object->height();
}

void FlxMouse::move(double x, double y) {
    screenX_ = x;
    screenY_ = y;
}

void FlxMouse::endFrame() {
    states.endFrame();
    lastX_ = screenX_;
    lastY_ = screenY_;
    wheel_ = 0;
}
