#include "flixel/group/FlxTypedSpriteGroup.h"

#include "flixel/FlxCamera.h"
#include "flixel/group/FlxSpriteGroup.h"

#include <algorithm>
#include <cmath>

namespace {
// Lets scripts call the functions of the inner group on the sprite group, too.
template<auto Method> struct Forward;
template<class R, class... A, R (FlxTypedGroup::*Method)(A...)> struct Forward<Method> {
    static R call(FlxTypedSpriteGroup& sprite, A... arguments) {
        return (sprite.group.operator->()->*Method)(arguments...);
    }
};
template<class R, class... A, R (FlxTypedGroup::*Method)(A...) const> struct Forward<Method> {
    static R call(FlxTypedSpriteGroup& sprite, A... arguments) {
        return (sprite.group.operator->()->*Method)(arguments...);
    }
};
}

const Class& FlxTypedSpriteGroup::classTable() {
    using Me = FlxTypedSpriteGroup;
    using Plain = FlxTypedGroup;
    static const Class& table =
        define<Me, FlxSprite>("flixel.group.FlxTypedSpriteGroup")
            .constructor<double, double, int>({0, 0, 0})
            .readOnly("group", &Me::group)
            .property("members", &Me::members)
            .property("length", &Me::length)
            .method("add", &Me::add)
            .method("insert", &Me::insert)
            .method("remove", &Me::remove, {false})
            .method("replace", &Me::replace)
            .method("clear", &Me::clear)
            .method("recycle", &Me::recycle, {nullptr, nullptr, false, true})
            .method("findMinX", &Me::findMinX)
            .method("findMaxX", &Me::findMaxX)
            .method("findMinY", &Me::findMinY)
            .method("findMaxY", &Me::findMaxY)
            .method("sort", &Forward<&Plain::sort>::call, {-1})
            .method(
                "iterator", +[](Me& self) { return Value(self.group).call("iterator"); })
            .method("getFirstNull", &Forward<&Plain::getFirstNull>::call)
            .method("getFirstAvailable", &Forward<&Plain::getFirstAvailable>::call)
            .method("getFirstExisting", &Forward<&Plain::getFirstExisting>::call)
            .method("getFirstAlive", &Forward<&Plain::getFirstAlive>::call)
            .method("getFirstDead", &Forward<&Plain::getFirstDead>::call)
            .method("getRandom", &Forward<&Plain::getRandom>::call)
            .method("countLiving", &Forward<&Plain::countLiving>::call)
            .method("countDead", &Forward<&Plain::countDead>::call)
            .method("forEach", &Forward<&Plain::forEach>::call, {false})
            .method("forEachAlive", &Forward<&Plain::forEachAlive>::call, {false})
            .method("forEachDead", &Forward<&Plain::forEachDead>::call, {false})
            .method("forEachExists", &Forward<&Plain::forEachExists>::call, {false})
            .method("forEachOfType", &Forward<&Plain::forEachOfType>::call, {false});
    return table;
}

const Class& FlxSpriteGroup::classTable() {
    static const Class& table = define<FlxSpriteGroup, FlxTypedSpriteGroup>("flixel.group.FlxSpriteGroup")
                                    .constructor<double, double, int>({0, 0, 0});
    return table;
}

void FlxTypedSpriteGroup::init(double x, double y, int maxSize) {
    group = make<FlxTypedGroup>(maxSize);
    FlxSprite::init(x, y);
}

template<class F> void FlxTypedSpriteGroup::eachSprite(F&& visit) const {
    if (group) group->each<FlxSprite>(visit);
}

void FlxTypedSpriteGroup::place(FlxBasic& object) {
    if (auto* sprite = dynamic_cast<FlxSprite*>(&object)) {
        sprite->set_x(sprite->x() + x());
        sprite->set_y(sprite->y() + y());
        sprite->set_alpha(sprite->alpha() * alpha());
        sprite->scrollFactor.set(scrollFactor.x(), scrollFactor.y());
    }
    object.set_cameras(ownCameras());
}

Ref<FlxBasic> FlxTypedSpriteGroup::add(Ref<FlxBasic> object) {
    if (object) place(*object);
    return group->add(object);
}

Ref<FlxBasic> FlxTypedSpriteGroup::insert(int position, Ref<FlxBasic> object) {
    if (object) place(*object);
    return group->insert(position, object);
}

Ref<FlxBasic> FlxTypedSpriteGroup::remove(Ref<FlxBasic> object, bool splice) {
    const Ref<FlxBasic> removed = group->remove(object, splice);
    if (!removed) return nullptr;
    if (const Ref<FlxSprite> sprite = removed.as<FlxSprite>()) {
        sprite->set_x(sprite->x() - x());
        sprite->set_y(sprite->y() - y());
    }
    removed->set_cameras(nullptr);
    return removed;
}

Ref<FlxBasic> FlxTypedSpriteGroup::replace(Ref<FlxBasic> old, Ref<FlxBasic> object) {
    const std::ptrdiff_t position = old ? group->members.indexOf(old) : -1;
    if (position < 0) return nullptr;
    remove(old);
    return insert(int(position), object);
}

void FlxTypedSpriteGroup::clear() {
    for (const Ref<FlxBasic>& member : group->members.copy()) remove(member);
    group->clear();
}

namespace {
// Returns the smallest measure(sprite) of all existing sprites if `better` is std::less, and the largest if
// it is std::greater. Returns `none` if there are no such sprites.
template<class F, class G>
double extreme(const FlxTypedSpriteGroup& group, double none, F measure, G better) {
    std::optional<double> best;
    if (!group.group) return none;
    for (const Ref<FlxBasic>& member : group.group->members) {
        const auto* sprite = dynamic_cast<FlxSprite*>(member.get());
        if (!sprite || !sprite->exists()) continue;
        const double value = measure(*sprite);
        if (!best || better(value, *best)) best = value;
    }
    return best.value_or(none);
}
const FlxTypedSpriteGroup* nested(const FlxSprite& sprite) {
    return dynamic_cast<const FlxTypedSpriteGroup*>(&sprite);
}
}

double FlxTypedSpriteGroup::findMinX() const {
    return extreme(
        *this, x(), [](const FlxSprite& s) { return nested(s) ? nested(s)->findMinX() : s.x(); },
        std::less<>());
}
double FlxTypedSpriteGroup::findMaxX() const {
    return extreme(
        *this, x(), [](const FlxSprite& s) { return nested(s) ? nested(s)->findMaxX() : s.x() + s.width(); },
        std::greater<>());
}
double FlxTypedSpriteGroup::findMinY() const {
    return extreme(
        *this, y(), [](const FlxSprite& s) { return nested(s) ? nested(s)->findMinY() : s.y(); },
        std::less<>());
}
double FlxTypedSpriteGroup::findMaxY() const {
    return extreme(
        *this, y(), [](const FlxSprite& s) { return nested(s) ? nested(s)->findMaxY() : s.y() + s.height(); },
        std::greater<>());
}
double FlxTypedSpriteGroup::width() const { return findMaxX() - findMinX(); }
double FlxTypedSpriteGroup::height() const { return findMaxY() - findMinY(); }

void FlxTypedSpriteGroup::set_x(double x) {
    const double way = x - this->x();
    FlxSprite::set_x(x);
    if (way != 0) eachSprite([&](FlxSprite& sprite) { sprite.set_x(sprite.x() + way); });
}

void FlxTypedSpriteGroup::set_y(double y) {
    const double way = y - this->y();
    FlxSprite::set_y(y);
    if (way != 0) eachSprite([&](FlxSprite& sprite) { sprite.set_y(sprite.y() + way); });
}

void FlxTypedSpriteGroup::set_angle(double angle) {
    const double turn = angle - this->angle();
    FlxSprite::set_angle(angle);
    if (turn != 0) eachSprite([&](FlxSprite& sprite) { sprite.set_angle(sprite.angle() + turn); });
}

void FlxTypedSpriteGroup::set_alpha(double alpha) {
    const double old = this->alpha();
    FlxSprite::set_alpha(alpha);
    if (this->alpha() == old) return;
    const double now = this->alpha();
    eachSprite([&](FlxSprite& sprite) { sprite.set_alpha(old != 0 ? sprite.alpha() * now / old : now); });
}

void FlxTypedSpriteGroup::set_color(int color) {
    const bool isNew = color != this->color();
    FlxSprite::set_color(color);
    if (isNew) eachSprite([&](FlxSprite& sprite) { sprite.set_color(color); });
}

void FlxTypedSpriteGroup::set_visible(bool visible) {
    const bool isNew = visible != this->visible();
    FlxSprite::set_visible(visible);
    if (isNew) eachSprite([&](FlxSprite& sprite) { sprite.set_visible(visible); });
}

void FlxTypedSpriteGroup::set_active(bool active) {
    const bool isNew = active != this->active();
    FlxSprite::set_active(active);
    if (isNew) eachSprite([&](FlxSprite& sprite) { sprite.set_active(active); });
}

void FlxTypedSpriteGroup::set_alive(bool alive) {
    const bool isNew = alive != this->alive();
    FlxSprite::set_alive(alive);
    if (isNew) eachSprite([&](FlxSprite& sprite) { sprite.set_alive(alive); });
}

void FlxTypedSpriteGroup::set_exists(bool exists) {
    const bool isNew = exists != this->exists();
    FlxSprite::set_exists(exists);
    if (isNew) eachSprite([&](FlxSprite& sprite) { sprite.set_exists(exists); });
}

void FlxTypedSpriteGroup::set_moves(bool moves) {
    const bool isNew = moves != this->moves();
    FlxSprite::set_moves(moves);
    if (isNew) eachSprite([&](FlxSprite& sprite) { sprite.set_moves(moves); });
}

void FlxTypedSpriteGroup::set_antialiasing(bool smooth) {
    const bool isNew = smooth != antialiasing();
    FlxSprite::set_antialiasing(smooth);
    if (isNew) eachSprite([&](FlxSprite& sprite) { sprite.set_antialiasing(smooth); });
}

void FlxTypedSpriteGroup::set_blend(std::optional<BlendMode> blend) {
    const bool isNew = blend != this->blend();
    FlxSprite::set_blend(blend);
    if (isNew) eachSprite([&](FlxSprite& sprite) { sprite.set_blend(blend); });
}

void FlxTypedSpriteGroup::set_flipX(bool flip) {
    const bool isNew = flip != flipX();
    FlxSprite::set_flipX(flip);
    if (isNew) eachSprite([&](FlxSprite& sprite) { sprite.set_flipX(flip); });
}

void FlxTypedSpriteGroup::set_flipY(bool flip) {
    const bool isNew = flip != flipY();
    FlxSprite::set_flipY(flip);
    if (isNew) eachSprite([&](FlxSprite& sprite) { sprite.set_flipY(flip); });
}

void FlxTypedSpriteGroup::set_cameras(CameraList cameras) {
    FlxSprite::set_cameras(cameras);
    if (!group) return;
    group->members.walk([&](const Ref<FlxBasic>& member) {
        if (member) member->set_cameras(cameras);
    });
}

void FlxTypedSpriteGroup::set_camera(Ref<FlxCamera> camera) { FlxBasic::set_camera(camera); }

// When a point of the group has changed, such as `scale`, changes it in the members, too. Passes on only the
// coordinate that has changed, because members may have their own value for the other one.
void FlxTypedSpriteGroup::partChanged(const Object& part) {
    for (auto& [point, oldX, oldY] : followed_) {
        const FlxPoint& own = this->*point;
        if (&own != &part) continue;
        const bool isNewX = own.x() != std::exchange(oldX, own.x());
        const bool isNewY = own.y() != std::exchange(oldY, own.y());
        eachSprite([&, point = point](FlxSprite& sprite) {
            FlxPoint& theirs = sprite.*point;
            theirs.set(isNewX ? own.x() : theirs.x(), isNewY ? own.y() : theirs.y());
        });
    }
}

void FlxTypedSpriteGroup::update(double elapsed) {
    group->update(elapsed);
    if (moves()) updateMotion(elapsed);
}

void FlxTypedSpriteGroup::draw() {
    const CameraScope scope(ownCameras());
    group->draw();
}

void FlxTypedSpriteGroup::kill() {
    group->kill();
    FlxSprite::kill();
}

void FlxTypedSpriteGroup::revive() {
    group->revive();
    FlxSprite::revive();
}

void FlxTypedSpriteGroup::destroy() {
    if (group) group->destroy();
    FlxSprite::destroy();
}

bool FlxTypedSpriteGroup::isOnScreen(Ref<FlxCamera> camera) {
    return std::ranges::any_of(group->members, [&](const Ref<FlxBasic>& member) {
        const Ref<FlxObject> object = member.as<FlxObject>();
        return object && object->exists() && object->visible() && object->isOnScreen(camera);
    });
}
