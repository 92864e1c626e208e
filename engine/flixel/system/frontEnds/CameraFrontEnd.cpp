#include "flixel/system/frontEnds/CameraFrontEnd.h"

#include "flixel/FlxG.h"

const Class& CameraFrontEnd::classTable() {
    using Me = CameraFrontEnd;
    static const Class& table = define<Me, Object>("flixel.system.frontEnds.CameraFrontEnd")
                                    .needed("list", &Me::list)
                                    .method("add", &Me::add, {true})
                                    .method("insert", &Me::insert, {true})
                                    .method("remove", &Me::remove, {true})
                                    .method("reset", &Me::reset, {nullptr})
                                    .method("setDefaultDrawTarget", &Me::setDefaultDrawTarget)
                                    .property("bgColor", &Me::bgColor, &Me::set_bgColor);
    return table;
}

Ref<FlxCamera> CameraFrontEnd::add(Ref<FlxCamera> camera, bool defaultDrawTarget) {
    return insert(camera, int(list.size()), defaultDrawTarget);
}

Ref<FlxCamera> CameraFrontEnd::insert(Ref<FlxCamera> camera, int position, bool defaultDrawTarget) {
    if (!camera) throwNullReference();
    if (!list.contains(camera)) {
        const bool isInside = position >= 0 && position < int(list.size());
        list.insert(isInside ? position : list.size(), camera);
        camera->isListed_ = true;
    }
    setDefaultDrawTarget(camera, defaultDrawTarget);
    return camera;
}

void CameraFrontEnd::remove(Ref<FlxCamera> camera, bool destroy) {
    if (!camera) return;
    list.remove(camera);
    defaults_.remove(camera);
    camera->isListed_ = false;
    if (destroy) camera->destroy();
}

void CameraFrontEnd::reset(Ref<FlxCamera> camera) {
    for (const Ref<FlxCamera>& old : list.copy()) remove(old, old != camera);
    FlxG::camera = camera ? camera : make<FlxCamera>();
    add(FlxG::camera);
}

void CameraFrontEnd::setDefaultDrawTarget(Ref<FlxCamera> camera, bool value) {
    if (value && !defaults_.contains(camera)) defaults_.push(camera);
    if (!value) defaults_.remove(camera);
}

int CameraFrontEnd::bgColor() const { return FlxG::camera ? FlxG::camera->bgColor : 0; }

void CameraFrontEnd::set_bgColor(int color) {
    for (const Ref<FlxCamera>& camera : list) camera->bgColor = color;
}

void CameraFrontEnd::update(double elapsed) {
    list.walk([&](const Ref<FlxCamera>& camera) {
        if (camera && camera->exists() && camera->active()) camera->update(elapsed);
    });
    // Scripts may have put null into the list. Drawing needs real cameras.
    while (list.remove(nullptr)) {}
}
