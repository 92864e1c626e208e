// Whatever a screen can hold.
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
    // What it holds, when it is a group.
    virtual const FlxTypedGroup* asGroup() const { return nullptr; }

    // The own list, else the one in force: that of the nearest enclosing group now drawing, else the default
    // ones.
    CameraList cameras() const;
    virtual void set_cameras(CameraList cameras) { cameras_ = cameras; }
    Ref<FlxCamera> camera() const;
    virtual void set_camera(Ref<FlxCamera> camera);
    const CameraList& ownCameras() const { return cameras_; }

protected:
    // While a group draws, its cameras are in force for members without any.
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

// At the end, since a camera is a FlxBasic itself: whoever has a list of cameras needs the whole class.
#include "flixel/FlxCamera.h"
