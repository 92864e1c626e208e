// An ordered list of things that are updated and drawn together; the last one lies on top. Slots may be
// empty.
#pragma once

#include "flixel/FlxBasic.h"
#include "flixel/util/FlxSignal.h"

class FlxTypedGroup : public FlxBasic {
public:
    static const Class& classTable();
    void init(int maxSize = 0) { this->maxSize = maxSize; }

    List<Ref<FlxBasic>> members;
    int maxSize = 0; // 0: as many as there are
    int length() const { return int(members.size()); }
    FlxTypedSignal<Ref<FlxBasic>> memberAdded{this}, memberRemoved{this};

    // Into the first empty slot, else at the end. Members and null change nothing.
    virtual Ref<FlxBasic> add(Ref<FlxBasic> object);
    virtual Ref<FlxBasic> insert(int position, Ref<FlxBasic> object);
    // Leaves an empty slot, or closes the gap. Null for a stranger.
    virtual Ref<FlxBasic> remove(Ref<FlxBasic> object, bool splice = false);
    virtual Ref<FlxBasic> replace(Ref<FlxBasic> old, Ref<FlxBasic> object);
    virtual void clear();
    void sort(Function<int(int, Ref<FlxBasic>, Ref<FlxBasic>)> compare, int order = -1);
    // The same by a function of another class, such as FlxSort::byY.
    template<class T> void sortBy(int (*compare)(int, const Ref<T>&, const Ref<T>&), int order = -1) {
        sort([compare](int order, const Ref<FlxBasic>& a,
                       const Ref<FlxBasic>& b) { return compare(order, a.as<T>(), b.as<T>()); },
             order);
    }

    int getFirstNull() const;
    Ref<FlxBasic> getFirstAvailable() const;
    Ref<FlxBasic> getFirstExisting() const;
    Ref<FlxBasic> getFirstAlive() const;
    Ref<FlxBasic> getFirstDead() const;
    Ref<FlxBasic> getRandom() const;
    int countLiving() const;
    int countDead() const;

    // A dead member that was never destroyed, revived, else a new one: by the factory or the class.
    Ref<FlxBasic> recycle(const Class* type, Function<Ref<FlxBasic>()> factory = nullptr, bool force = false,
                          bool revive = true);

    using Visitor = Function<void(Ref<FlxBasic>)>;
    void forEach(Visitor visit, bool recurse = false);
    void forEachAlive(Visitor visit, bool recurse = false);
    void forEachDead(Visitor visit, bool recurse = false);
    void forEachExists(Visitor visit, bool recurse = false);
    void forEachOfType(const Class* type, Visitor visit, bool recurse = false);

    // For C++: visit(T&) for each member of that type.
    template<class T, class F> void each(F&& visit) const {
        members.walk([&](const Ref<FlxBasic>& member) {
            if (auto* object = dynamic_cast<T*>(member.get())) visit(*object);
        });
    }
    template<class T> Ref<T> at(int position) const { return members[position].template as<T>(); }

    void update(double elapsed) override;
    void draw() override;
    void kill() override;
    void revive() override;
    void destroy() override;
    const FlxTypedGroup* asGroup() const override { return this; }

private:
    // Neither null nor a member. Throws when the object holds this very group.
    bool isNew(const Ref<FlxBasic>& object) const;
    template<class F> Ref<FlxBasic> first(F&& test) const;
    template<class F> void visitIf(const Visitor& visit, bool recurse, const F& test);
};
