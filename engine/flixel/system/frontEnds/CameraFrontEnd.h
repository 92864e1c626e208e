// All cameras, available as `FlxG.cameras`. The last camera in the list is drawn on top.
#pragma once

#include "flixel/FlxCamera.h"

class CameraFrontEnd final : public Object {
public:
    static const Class& classTable();

    CameraList list;
    // These cameras draw an object, unless the object or its group has cameras of its own.
    const CameraList& defaults() const { return defaults_; }
    // If the camera is already in the list, this only changes whether it is a default one.
    Ref<FlxCamera> add(Ref<FlxCamera> camera, bool defaultDrawTarget = true);
    Ref<FlxCamera> insert(Ref<FlxCamera> camera, int position, bool defaultDrawTarget = true);
    void remove(Ref<FlxCamera> camera, bool destroy = true);
    // Makes `camera` the only camera, or a new one if it is null. Destroys all others.
    void reset(Ref<FlxCamera> camera = nullptr);
    void setDefaultDrawTarget(Ref<FlxCamera> camera, bool value);
    int bgColor() const;
    void set_bgColor(int color);

    void update(double elapsed);

private:
    CameraList defaults_;
};
