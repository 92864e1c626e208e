#include "flixel/FlxObject.h"

#include "flixel/FlxCamera.h"
#include "flixel/FlxG.h"
#include "flixel/group/FlxGroup.h"

#include <algorithm>
#include <cmath>

const Class& FlxObject::classTable() {
    using Me = FlxObject;
    static const Class& table = define<Me, FlxBasic>("flixel.FlxObject")
                                    .constructor<double, double, double, double>({0, 0, 0, 0})
                                    .property("x", &Me::x, &Me::set_x, &Me::x_)
                                    .property("y", &Me::y, &Me::set_y, &Me::y_)
                                    .property("width", &Me::width, &Me::set_width, &Me::width_)
                                    .property("height", &Me::height, &Me::set_height, &Me::height_)
                                    .property("angle", &Me::angle, &Me::set_angle, &Me::angle_)
                                    .property("moves", &Me::moves, &Me::set_moves, &Me::moves_)
                                    .field("velocity", &Me::velocity)
                                    .field("acceleration", &Me::acceleration)
                                    .field("drag", &Me::drag)
                                    .field("maxVelocity", &Me::maxVelocity)
                                    .field("angularVelocity", &Me::angularVelocity)
                                    .field("angularAcceleration", &Me::angularAcceleration)
                                    .field("angularDrag", &Me::angularDrag)
                                    .field("maxAngular", &Me::maxAngular)
                                    .field("scrollFactor", &Me::scrollFactor)
                                    .field("pixelPerfectPosition", &Me::pixelPerfectPosition)
                                    .method("setPosition", &Me::setPosition, {0, 0})
                                    .method("setSize", &Me::setSize)
                                    .method("getPosition", &Me::getPosition, {nullptr})
                                    .method("getMidpoint", &Me::getMidpoint, {nullptr})
                                    .method("getScreenPosition", &Me::getScreenPosition, {nullptr, nullptr})
                                    .method("overlaps", &Me::overlaps, {false, nullptr})
                                    .method("overlapsPoint", &Me::overlapsPoint, {false, nullptr})
                                    .method("screenCenter", &Me::screenCenter, {FlxAxes::XY})
                                    .method("isOnScreen", &Me::isOnScreen, {nullptr})
                                    .method("reset", &Me::reset);
    return table;
}

void FlxObject::init(double x, double y, double width, double height) {
    set_x(x);
    set_y(y);
    set_width(width);
    set_height(height);
}

void FlxObject::setPosition(double x, double y) {
    set_x(x);
    set_y(y);
}

void FlxObject::setSize(double width, double height) {
    set_width(width);
    set_height(height);
}

namespace {
Ref<FlxPoint> fill(Ref<FlxPoint> result, double x, double y) {
    if (!result) return make<FlxPoint>(x, y);
    result->set(x, y);
    return result;
}

// Whether test(object) is true for an object, or for any existing member of a group at any depth.
template<class F> bool anyOf(const Ref<FlxBasic>& thing, const F& test) {
    if (const FlxTypedGroup* group = thing ? thing->asGroup() : nullptr) {
        for (const Ref<FlxBasic>& member : group->members)
            if (member && member->exists() && anyOf(member, test)) return true;
        return false;
    }
    auto* object = dynamic_cast<FlxObject*>(thing.get());
    return object && test(*object);
}

double speedChange(double speed, double acceleration, double drag, double elapsed) {
    if (acceleration != 0) return acceleration * elapsed;
    return drag == 0 ? 0 : -std::copysign(std::min(drag * elapsed, std::fabs(speed)), speed);
}

// Changes `speed` and returns the distance to move in this frame. Half of the change comes before the move
// and half after it, so that the result hardly depends on the frame rate.
double move(double& speed, double acceleration, double drag, double most, double elapsed) {
    if (acceleration == 0 && drag == 0 && std::fabs(speed) <= most) return speed * elapsed;
    const double half = speedChange(speed, acceleration, drag, elapsed) / 2;
    const auto limited = [&](double wanted) {
        return most == 0 ? wanted : std::clamp(wanted, -std::fabs(most), std::fabs(most));
    };
    speed = limited(speed + half);
    const double way = speed * elapsed;
    speed = limited(speed + half);
    return way;
}
}

Ref<FlxPoint> FlxObject::getPosition(Ref<FlxPoint> result) const { return fill(result, x(), y()); }

Ref<FlxPoint> FlxObject::getMidpoint(Ref<FlxPoint> result) const {
    return fill(result, x() + width() / 2, y() + height() / 2);
}

FlxObject::Place FlxObject::placeOn(const FlxCamera& camera) const {
    double left = x(), top = y();
    if (pixelPerfectPosition.value_or(camera.pixelPerfectRender)) {
        left = std::floor(left);
        top = std::floor(top);
    }
    return {left - camera.scroll.x() * scrollFactor.x(), top - camera.scroll.y() * scrollFactor.y()};
}

Ref<FlxPoint> FlxObject::getScreenPosition(Ref<FlxPoint> result, Ref<FlxCamera> camera) const {
    if (!camera) camera = this->camera();
    if (!camera) return getPosition(result);
    const Place place = placeOn(*camera);
    return fill(result, place.x, place.y);
}

bool FlxObject::overlaps(Ref<FlxBasic> other, bool inScreenSpace, Ref<FlxCamera> camera) {
    if (!camera) camera = this->camera();
    const auto cornerOf = [&](const FlxObject& object) {
        return inScreenSpace && camera ? object.placeOn(*camera) : Place{object.x(), object.y()};
    };
    const Place own = cornerOf(*this);
    return anyOf(other, [&](const FlxObject& object) {
        const Place place = cornerOf(object);
        return place.x + object.width() > own.x && place.x < own.x + width() &&
               place.y + object.height() > own.y && place.y < own.y + height();
    });
}

bool FlxObject::overlapsPoint(Ref<FlxPoint> point, bool inScreenSpace, Ref<FlxCamera> camera) {
    if (!camera) camera = this->camera();
    Place own{x(), y()};
    double px = point->x(), py = point->y();
    if (inScreenSpace && camera) {
        own = placeOn(*camera);
        px -= camera->scroll.x();
        py -= camera->scroll.y();
    }
    return px >= own.x && px < own.x + width() && py >= own.y && py < own.y + height();
}

FlxObject* FlxObject::screenCenter(FlxAxes axes) {
    if (axes == FlxAxes::X || axes == FlxAxes::XY) set_x((FlxG::width - width()) / 2);
    if (axes == FlxAxes::Y || axes == FlxAxes::XY) set_y((FlxG::height - height()) / 2);
    return this;
}

bool FlxObject::isOnScreen(Ref<FlxCamera> camera) {
    if (!camera) camera = this->camera();
    if (!camera) return false;
    const Place place = placeOn(*camera);
    return camera->isInView(place.x, place.y, width(), height());
}

void FlxObject::reset(double x, double y) {
    setPosition(x, y);
    velocity.set(0, 0);
    revive();
}

void FlxObject::update(double elapsed) {
    if (moves_) updateMotion(elapsed);
}

void FlxObject::updateMotion(double elapsed) {
    if (angularVelocity != 0 || angularAcceleration != 0)
        if (const double turn = move(angularVelocity, angularAcceleration, angularDrag, maxAngular, elapsed);
            turn != 0)
            set_angle(angle() + turn);
    double speedX = velocity.x(), speedY = velocity.y();
    if (speedX == 0 && speedY == 0 && acceleration.x() == 0 && acceleration.y() == 0) return;
    const double wayX = move(speedX, acceleration.x(), drag.x(), maxVelocity.x(), elapsed);
    const double wayY = move(speedY, acceleration.y(), drag.y(), maxVelocity.y(), elapsed);
    velocity.set(speedX, speedY);
    if (wayX != 0) set_x(x() + wayX);
    if (wayY != 0) set_y(y() + wayY);
}
