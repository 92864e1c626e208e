#include "core/Object.h"

#include "core/Class.h"

#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace {
// Never destroyed, because static objects that are destroyed at the program's end still use it.
struct Heap {
    std::vector<const Object*> unreferenced; // deleted at the end of the frame
    std::vector<const Object*> freeing; // objects with `freedAtOnce_` that the running freeNow() will delete
    bool isFreeing = false;
    std::size_t count = 0;
    std::uint64_t lastWatch = 0;
    std::unordered_map<const Object*, std::uint64_t> watchOf;
    std::unordered_set<std::uint64_t> watches;
};
Heap& heap() {
    static Heap& heap = *new Heap;
    return heap;
}
}

Object::Object() { ++heap().count; }

Object::Object(Object* owner) : Object() {
    if (owner)
        ownerOffset_ =
            static_cast<std::uint32_t>(reinterpret_cast<char*>(this) - reinterpret_cast<char*>(owner));
}

Object::~Object() {
    --heap().count;
    if (!watched_) return;
    auto found = heap().watchOf.find(this);
    heap().watches.erase(found->second);
    heap().watchOf.erase(found);
}

const Class& Object::classTable() {
    static const Class& table = define<Object>("Object").method("toString", &Object::toString);
    return table;
}

const Class& Object::partClass() const { return Object::classTable(); }

std::string Object::toString() const { return std::string(getClass().name()); }

std::size_t Object::count() { return heap().count; }

void Object::onUnreferenced() const {
    if (freedAtOnce_) return freeNow(this);
    if (isAwaitingSweep_) return;
    isAwaitingSweep_ = true;
    heap().unreferenced.push_back(this);
}

// Uses a loop instead of recursion, because deleting a million nested lists would overflow the stack.
void Object::freeNow(const Object* object) {
    Heap& all = heap();
    all.freeing.push_back(object);
    if (all.isFreeing) return;
    all.isFreeing = true;
    while (!all.freeing.empty()) {
        const Object* next = all.freeing.back();
        all.freeing.pop_back();
        delete next;
    }
    all.isFreeing = false;
}

void Object::sweep() {
    std::vector<const Object*>& unreferenced = heap().unreferenced;
    while (!unreferenced.empty()) {
        const Object* object = unreferenced.back();
        unreferenced.pop_back();
        object->isAwaitingSweep_ = false;
        if (object->referenceCount_ == 0) delete object;
    }
}

std::uint64_t watchObject(const Object* object, bool& watched) {
    if (watched) return heap().watchOf.at(object);
    watched = true;
    const std::uint64_t id = ++heap().lastWatch;
    heap().watchOf.emplace(object, id);
    heap().watches.insert(id);
    return id;
}

bool isWatched(std::uint64_t id) { return heap().watches.contains(id); }
