#include "flixel/FlxBasic.h"

#include "flixel/FlxCamera.h"
#include "flixel/FlxG.h"
#include "flixel/system/frontEnds/CameraFrontEnd.h"

const Class& FlxBasic::classTable() {
    static const Class& table =
        define<FlxBasic, Object>("flixel.FlxBasic")
            .constructor<>()
            .field("ID", &FlxBasic::ID)
            .property("active", &FlxBasic::active, &FlxBasic::set_active, &FlxBasic::active_)
            .property("visible", &FlxBasic::visible, &FlxBasic::set_visible, &FlxBasic::visible_)
            .property("alive", &FlxBasic::alive, &FlxBasic::set_alive, &FlxBasic::alive_)
            .property("exists", &FlxBasic::exists, &FlxBasic::set_exists, &FlxBasic::exists_)
            .property("cameras", &FlxBasic::cameras, &FlxBasic::set_cameras, &FlxBasic::cameras_)
            .property("camera", &FlxBasic::camera, &FlxBasic::set_camera)
            .method("kill", &FlxBasic::kill)
            .method("revive", &FlxBasic::revive)
            .method("destroy", &FlxBasic::destroy)
            .method("update", &FlxBasic::update)
            .method("draw", &FlxBasic::draw);
    return table;
}

void FlxBasic::kill() {
    set_alive(false);
    set_exists(false);
}

void FlxBasic::revive() {
    if (isDestroyed_) return;
    set_alive(true);
    set_exists(true);
}

void FlxBasic::destroy() {
    isDestroyed_ = true;
    alive_ = exists_ = false;
    cameras_ = nullptr;
}

namespace {
const CameraList* camerasInForce = nullptr;
}

FlxBasic::CameraScope::CameraScope(const CameraList& cameras) : outer_(camerasInForce) {
    if (cameras) camerasInForce = &cameras;
}

FlxBasic::CameraScope::~CameraScope() { camerasInForce = outer_; }

CameraList FlxBasic::cameras() const {
    if (cameras_) return cameras_;
    return camerasInForce ? *camerasInForce : FlxG::cameras->defaults();
}

Ref<FlxCamera> FlxBasic::camera() const { return cameras()[0]; }

void FlxBasic::set_camera(Ref<FlxCamera> camera) {
    set_cameras(camera ? CameraList{camera} : CameraList(nullptr));
}
