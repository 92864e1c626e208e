// `FlxG.cameras`: all cameras, the last on top.
#pragma once

#include "flixel/FlxCamera.h"

class CameraFrontEnd final : public Object {
public:
    static const Class& classTable();

    CameraList list;
    // Those that draw whatever names no camera of its own.
    const CameraList& defaults() const { return defaults_; }
    // Adding a listed camera only sets its flag.
    Ref<FlxCamera> add(Ref<FlxCamera> camera, bool defaultDrawTarget = true);
    Ref<FlxCamera> insert(Ref<FlxCamera> camera, int position, bool defaultDrawTarget = true);
    void remove(Ref<FlxCamera> camera, bool destroy = true);
    // Removes and destroys all others.
    void reset(Ref<FlxCamera> camera = nullptr);
    void setDefaultDrawTarget(Ref<FlxCamera> camera, bool value);
    int bgColor() const;
    void set_bgColor(int color);

    void update(double elapsed);

private:
    CameraList defaults_;
};
