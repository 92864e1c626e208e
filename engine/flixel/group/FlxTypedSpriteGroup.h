// A group of sprites that can be moved and changed like a single sprite. The positions of its members are in
// the world, not relative to the group, so a move of the group moves each of them.
#pragma once

#include "flixel/FlxSprite.h"
#include "flixel/group/FlxTypedGroup.h"

class FlxTypedSpriteGroup : public FlxSprite {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0, int maxSize = 0);

    // The plain group that holds the members.
    Ref<FlxTypedGroup> group;
    List<Ref<FlxBasic>> members() const { return group->members; }
    int length() const { return group->length(); }

    // Like the functions of FlxTypedGroup, but add() and insert() first call place(), which moves the object
    // by the group's position. Adding a member again moves it again. remove() moves the object back.
    virtual Ref<FlxBasic> add(Ref<FlxBasic> object);
    virtual Ref<FlxBasic> insert(int position, Ref<FlxBasic> object);
    virtual Ref<FlxBasic> remove(Ref<FlxBasic> object, bool splice = false);
    Ref<FlxBasic> replace(Ref<FlxBasic> old, Ref<FlxBasic> object);
    void clear();
    // Doesn't call place(): first set the object's position relative to the group, then pass it to add().
    Ref<FlxBasic> recycle(const Class* type, Function<Ref<FlxBasic>()> factory = nullptr, bool force = false,
                          bool revive = true) {
        return group->recycle(type, factory, force, revive);
    }
    template<class T, class F> void each(F&& visit) const { group->each<T>(std::forward<F>(visit)); }
    template<class T> Ref<T> at(int position) const { return group->at<T>(position); }

    // The edges of the box around all existing members.
    double findMinX() const;
    double findMaxX() const;
    double findMinY() const;
    double findMaxY() const;
    double width() const override;
    double height() const override;
    void set_width(double) override {}
    void set_height(double) override {}

    void set_x(double x) override;
    void set_y(double y) override;
    void set_angle(double angle) override;
    void set_alpha(double alpha) override;
    void set_color(int color) override;
    void set_visible(bool visible) override;
    void set_active(bool active) override;
    void set_alive(bool alive) override;
    void set_exists(bool exists) override;
    void set_moves(bool moves) override;
    void set_antialiasing(bool smooth) override;
    void set_blend(std::optional<BlendMode> blend) override;
    void set_flipX(bool flip) override;
    void set_flipY(bool flip) override;
    void set_cameras(CameraList cameras) override;
    void set_camera(Ref<FlxCamera> camera) override;

    // A group has no picture of its own, so these do nothing.
    void set_frames(Ref<FlxFramesCollection>) override {}
    FlxSprite* loadGraphic(Value, bool, int, int, bool, std::optional<std::string>) override { return this; }
    FlxSprite* makeGraphic(int, int, int, bool, std::optional<std::string>) override { return this; }
    void setGraphicSize(double, double) override {}
    void updateHitbox() override {}

    void update(double elapsed) override;
    void draw() override;
    void kill() override;
    void revive() override;
    void destroy() override;
    bool isOnScreen(Ref<FlxCamera> camera = nullptr) override;
    const FlxTypedGroup* asGroup() const override { return group.get(); }

protected:
    void partChanged(const Object& part) override;
    // Moves a sprite by the group's position, multiplies its alpha by the group's, and gives it the group's
    // scroll factor. Any object gets the group's cameras.
    void place(FlxBasic& object);

private:
    template<class F> void eachSprite(F&& visit) const;

    // The points of the group that are passed on to its members, with their last known values.
    struct Followed {
        FlxPoint FlxSprite::*point;
        double x, y;
    };
    std::array<Followed, 4> followed_{{{&FlxSprite::scale, 1, 1},
                                       {&FlxSprite::offset, 0, 0},
                                       {&FlxSprite::origin, 0, 0},
                                       {&FlxSprite::scrollFactor, 1, 1}}};
};
