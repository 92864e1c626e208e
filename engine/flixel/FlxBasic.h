// The base class of everything that a state can hold, such as sprites, groups and cameras.
#pragma once

#include "core/core.h"

class FlxCamera;
class FlxTypedGroup;
using CameraList = List<Ref<FlxCamera>>;

class FlxBasic : public Object {
public:
    static const Class& classTable();
    void init() {}

    int ID = 0;

    bool active() const { return active_; }
    virtual void set_active(bool active) { active_ = active; }
    bool visible() const { return visible_; }
    virtual void set_visible(bool visible) { visible_ = visible; }
    bool alive() const { return alive_; }
    virtual void set_alive(bool alive) { alive_ = alive; }
    bool exists() const { return exists_; }
    virtual void set_exists(bool exists) { exists_ = exists; }

    virtual void kill();
    virtual void revive();
    virtual void destroy();
    bool isDestroyed() const { return isDestroyed_; }

    virtual void update(double /*elapsed*/) {}
    virtual void draw() {}
    // Returns the group that holds this object's members. Null if this object isn't a group.
    virtual const FlxTypedGroup* asGroup() const { return nullptr; }

    // The cameras that draw this object: its own cameras if they are set, otherwise the cameras of the group
    // that is drawing it, otherwise the default cameras.
    CameraList cameras() const;
    virtual void set_cameras(CameraList cameras) { cameras_ = cameras; }
    Ref<FlxCamera> camera() const;
    virtual void set_camera(Ref<FlxCamera> camera);
    const CameraList& ownCameras() const { return cameras_; }

protected:
    // A group holds a CameraScope while it draws its members. Members without cameras of their own then use
    // the group's cameras.
    class CameraScope {
    public:
        explicit CameraScope(const CameraList& cameras);
        ~CameraScope();
        CameraScope(const CameraScope&) = delete;

    private:
        const CameraList* outer_;
    };

private:
    bool active_ = true, visible_ = true, alive_ = true, exists_ = true, isDestroyed_ = false;
    CameraList cameras_{nullptr};
};

// Included here and not at the top, because FlxCamera derives from FlxBasic. Code that uses a CameraList
// needs the complete class FlxCamera.
#include "flixel/FlxCamera.h"
