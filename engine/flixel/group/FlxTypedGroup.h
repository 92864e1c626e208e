// An ordered list of objects that are updated and drawn together. The last member is drawn on top. Items of
// `members` may be null.
#pragma once

#include "flixel/FlxBasic.h"
#include "flixel/util/FlxSignal.h"

class FlxTypedGroup : public FlxBasic {
public:
    static const Class& classTable();
    void init(int maxSize = 0) { this->maxSize = maxSize; }

    List<Ref<FlxBasic>> members;
    int maxSize = 0; // 0: unlimited
    int length() const { return int(members.size()); }
    FlxTypedSignal<Ref<FlxBasic>> memberAdded{this}, memberRemoved{this};

    // Puts the object into the first empty slot, or else at the end. Does nothing if the object is null or
    // already a member, or if the group is full.
    virtual Ref<FlxBasic> add(Ref<FlxBasic> object);
    virtual Ref<FlxBasic> insert(int position, Ref<FlxBasic> object);
    // Replaces the object by an empty slot (null), or closes the gap if `splice` is true. Returns null if the
    // object isn't a member.
    virtual Ref<FlxBasic> remove(Ref<FlxBasic> object, bool splice = false);
    virtual Ref<FlxBasic> replace(Ref<FlxBasic> old, Ref<FlxBasic> object);
    virtual void clear();
    void sort(Function<int(int, Ref<FlxBasic>, Ref<FlxBasic>)> compare, int order = -1);
    // Like sort(), but for functions that compare objects of a derived class, such as FlxSort::byY.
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

    // Returns a killed member of class `type` for reuse, and revives it if `revive` is true. If there is
    // none, adds a new object, made by `factory` or else from `type`. With `force`, members of derived
    // classes aren't reused.
    Ref<FlxBasic> recycle(const Class* type, Function<Ref<FlxBasic>()> factory = nullptr, bool force = false,
                          bool revive = true);

    using Visitor = Function<void(Ref<FlxBasic>)>;
    void forEach(Visitor visit, bool recurse = false);
    void forEachAlive(Visitor visit, bool recurse = false);
    void forEachDead(Visitor visit, bool recurse = false);
    void forEachExists(Visitor visit, bool recurse = false);
    void forEachOfType(const Class* type, Visitor visit, bool recurse = false);

    // For C++: calls visit(T&) for each member of type T.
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
    // Whether the object can be added: it is neither null nor a member. Throws if it contains this group.
    bool isNew(const Ref<FlxBasic>& object) const;
    template<class F> Ref<FlxBasic> first(F&& test) const;
    template<class F> void visitIf(const Visitor& visit, bool recurse, const F& test);
};
