#include "flixel/group/FlxTypedGroup.h"

#include "core/Iterator.h"
#include "flixel/FlxCamera.h"
#include "flixel/FlxG.h"
#include "flixel/group/FlxGroup.h"
#include "flixel/math/FlxRandom.h"

#include <algorithm>

static Ref<Iterator> iterator(FlxTypedGroup& group) {
    List<Value> members;
    for (const Ref<FlxBasic>& member : group.members)
        if (member) members.push(member);
    return new Iterator(members);
}

const Class& FlxTypedGroup::classTable() {
    using Me = FlxTypedGroup;
    static const Class& table = define<Me, FlxBasic>("flixel.group.FlxTypedGroup")
                                    .constructor<int>({0})
                                    .needed("members", &Me::members)
                                    .field("maxSize", &Me::maxSize)
                                    .property("length", &Me::length)
                                    .field("memberAdded", &Me::memberAdded)
                                    .field("memberRemoved", &Me::memberRemoved)
                                    .method("add", &Me::add)
                                    .method("insert", &Me::insert)
                                    .method("remove", &Me::remove, {false})
                                    .method("replace", &Me::replace)
                                    .method("clear", &Me::clear)
                                    .method("sort", &Me::sort, {-1})
                                    .method("iterator", &iterator)
                                    .method("getFirstNull", &Me::getFirstNull)
                                    .method("getFirstAvailable", &Me::getFirstAvailable)
                                    .method("getFirstExisting", &Me::getFirstExisting)
                                    .method("getFirstAlive", &Me::getFirstAlive)
                                    .method("getFirstDead", &Me::getFirstDead)
                                    .method("getRandom", &Me::getRandom)
                                    .method("countLiving", &Me::countLiving)
                                    .method("countDead", &Me::countDead)
                                    .method("recycle", &Me::recycle, {nullptr, nullptr, false, true})
                                    .method("forEach", &Me::forEach, {false})
                                    .method("forEachAlive", &Me::forEachAlive, {false})
                                    .method("forEachDead", &Me::forEachDead, {false})
                                    .method("forEachExists", &Me::forEachExists, {false})
                                    .method("forEachOfType", &Me::forEachOfType, {false});
    return table;
}

const Class& FlxGroup::classTable() {
    static const Class& table =
        define<FlxGroup, FlxTypedGroup>("flixel.group.FlxGroup").constructor<int>({0});
    return table;
}

static bool surrounds(const FlxTypedGroup& outer, const FlxTypedGroup& group) {
    return &outer == &group || std::ranges::any_of(outer.members, [&](const Ref<FlxBasic>& member) {
        return member && member->asGroup() && surrounds(*member->asGroup(), group);
    });
}

bool FlxTypedGroup::isNew(const Ref<FlxBasic>& object) const {
    if (!object || members.contains(object)) return false;
    if (object->asGroup() && surrounds(*object->asGroup(), *this)) throw Error("A group can't hold itself");
    return true;
}

Ref<FlxBasic> FlxTypedGroup::add(Ref<FlxBasic> object) {
    if (!isNew(object)) return object;
    if (const int gap = getFirstNull(); gap >= 0)
        members.set(gap, object);
    else if (maxSize > 0 && length() >= maxSize)
        return object;
    else
        members.push(object);
    memberAdded.dispatch(object);
    return object;
}

Ref<FlxBasic> FlxTypedGroup::insert(int position, Ref<FlxBasic> object) {
    if (!isNew(object)) return object;
    if (position < 0 || position >= length()) {
        if (maxSize > 0 && length() >= maxSize) return object;
        members.push(object);
    } else if (!members[position]) {
        members.set(position, object);
    } else {
        if (maxSize > 0 && length() >= maxSize) return object;
        members.insert(position, object);
    }
    memberAdded.dispatch(object);
    return object;
}

Ref<FlxBasic> FlxTypedGroup::remove(Ref<FlxBasic> object, bool splice) {
    const std::ptrdiff_t position = object ? members.indexOf(object) : -1;
    if (position < 0) return nullptr;
    if (splice)
        members.removeAt(position);
    else
        members.set(position, nullptr);
    memberRemoved.dispatch(object);
    return object;
}

Ref<FlxBasic> FlxTypedGroup::replace(Ref<FlxBasic> old, Ref<FlxBasic> object) {
    const std::ptrdiff_t position = old ? members.indexOf(old) : -1;
    if (position < 0) return nullptr;
    // If the new object is already a member, it keeps its slot, and the old one is only removed.
    if (!isNew(object)) return object == old ? object : remove(old);
    members.set(position, object);
    memberRemoved.dispatch(old);
    memberAdded.dispatch(object);
    return object;
}

void FlxTypedGroup::clear() {
    const List<Ref<FlxBasic>> gone = members.copy();
    members.clear();
    for (const Ref<FlxBasic>& member : gone)
        if (member) memberRemoved.dispatch(member);
}

void FlxTypedGroup::sort(Function<int(int, Ref<FlxBasic>, Ref<FlxBasic>)> compare, int order) {
    members.sort([&](const Ref<FlxBasic>& a, const Ref<FlxBasic>& b) {
        if (!a || !b) return bool(a);
        return compare(order, a, b) < 0;
    });
}

int FlxTypedGroup::getFirstNull() const {
    const auto found = std::ranges::find_if(members, [](const Ref<FlxBasic>& member) { return !member; });
    return found == members.end() ? -1 : int(found - members.begin());
}

template<class F> Ref<FlxBasic> FlxTypedGroup::first(F&& test) const {
    for (const Ref<FlxBasic>& member : members)
        if (member && !member->isDestroyed() && test(*member)) return member;
    return nullptr;
}

Ref<FlxBasic> FlxTypedGroup::getFirstAvailable() const {
    return first([](const FlxBasic& member) { return !member.exists(); });
}
Ref<FlxBasic> FlxTypedGroup::getFirstExisting() const {
    return first([](const FlxBasic& member) { return member.exists(); });
}
Ref<FlxBasic> FlxTypedGroup::getFirstAlive() const {
    return first([](const FlxBasic& member) { return member.exists() && member.alive(); });
}
Ref<FlxBasic> FlxTypedGroup::getFirstDead() const {
    return first([](const FlxBasic& member) { return !member.alive(); });
}
Ref<FlxBasic> FlxTypedGroup::getRandom() const {
    return members.empty() ? nullptr : members[FlxG::random->Int(0, length() - 1)];
}

int FlxTypedGroup::countLiving() const {
    return int(std::ranges::count_if(members, [](const auto& m) { return m && m->exists() && m->alive(); }));
}
int FlxTypedGroup::countDead() const {
    return int(std::ranges::count_if(members, [](const auto& m) { return m && !m->alive(); }));
}

Ref<FlxBasic> FlxTypedGroup::recycle(const Class* type, Function<Ref<FlxBasic>()> factory, bool force,
                                     bool revive) {
    const Ref<FlxBasic> found = first([&](const FlxBasic& member) {
        return !member.exists() &&
               (!type || (force ? &member.getClass() == type : member.getClass().isA(*type)));
    });
    if (found) {
        if (revive) found->revive();
        return found;
    }
    return FlxTypedGroup::add(factory ? factory() : type ? type->create({}).to<Ref<FlxBasic>>() : nullptr);
}

template<class F> void FlxTypedGroup::visitIf(const Visitor& visit, bool recurse, const F& test) {
    members.walk([&](const Ref<FlxBasic>& member) {
        if (!member || member->isDestroyed()) return;
        if (recurse && member->asGroup())
            const_cast<FlxTypedGroup*>(member->asGroup())->visitIf(visit, true, test);
        if (test(*member)) visit(member);
    });
}

void FlxTypedGroup::forEach(Visitor visit, bool recurse) {
    visitIf(visit, recurse, [](const FlxBasic&) { return true; });
}
void FlxTypedGroup::forEachAlive(Visitor visit, bool recurse) {
    visitIf(visit, recurse, [](const FlxBasic& member) { return member.exists() && member.alive(); });
}
void FlxTypedGroup::forEachDead(Visitor visit, bool recurse) {
    visitIf(visit, recurse, [](const FlxBasic& member) { return !member.alive(); });
}
void FlxTypedGroup::forEachExists(Visitor visit, bool recurse) {
    visitIf(visit, recurse, [](const FlxBasic& member) { return member.exists(); });
}
void FlxTypedGroup::forEachOfType(const Class* type, Visitor visit, bool recurse) {
    visitIf(visit, recurse, [&](const FlxBasic& member) { return type && member.getClass().isA(*type); });
}

namespace {
// Loads the next members into the processor's cache while the current member is updated or drawn. This saves
// time because members are scattered in memory.
class Prefetcher {
public:
    explicit Prefetcher(const List<Ref<FlxBasic>>& members) : items_(members.data()->items) {}
    void step() {
        constexpr std::size_t ahead = 3, line = 64, most = 768;
        if (++position_ + ahead > items_.size()) return;
        const auto* start = reinterpret_cast<const char*>(items_[position_ + ahead - 1].get());
        for (std::size_t at = 0; at < most; at += line) __builtin_prefetch(start + at);
    }

private:
    const std::vector<Ref<FlxBasic>>& items_;
    std::size_t position_ = 0;
};
}

void FlxTypedGroup::update(double elapsed) {
    Prefetcher prefetcher(members);
    members.walk([&](const Ref<FlxBasic>& member) {
        prefetcher.step();
        if (member && member->exists() && member->active()) member->update(elapsed);
    });
}

void FlxTypedGroup::draw() {
    const CameraScope scope(ownCameras());
    Prefetcher prefetcher(members);
    members.walk([&](const Ref<FlxBasic>& member) {
        prefetcher.step();
        if (member && member->exists() && member->visible()) member->draw();
    });
}

void FlxTypedGroup::kill() {
    members.walk([](const Ref<FlxBasic>& member) {
        if (member && member->exists()) member->kill();
    });
    FlxBasic::kill();
}

void FlxTypedGroup::revive() {
    members.walk([](const Ref<FlxBasic>& member) {
        if (member && !member->exists()) member->revive();
    });
    FlxBasic::revive();
}

void FlxTypedGroup::destroy() {
    memberAdded.removeAll();
    memberRemoved.removeAll();
    members.walk([](const Ref<FlxBasic>& member) {
        if (member) member->destroy();
    });
    members.clear();
    FlxBasic::destroy();
}
