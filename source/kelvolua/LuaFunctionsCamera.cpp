// Lua functions that move characters and cameras, and that read the positions of objects.
#include "backend/CoolUtil.h"
#include "backend/KelvoCamera.h"
#include "core/Unicode.h"
#include "flixel/FlxG.h"
#include "flixel/group/FlxSpriteGroup.h"
#include "kelvolua/LuaFunctions.h"
#include "kelvolua/LuaUtils.h"
#include "objects/Character.h"
#include "states/PlayState.h"

namespace {
PlayState& song() { return *PlayState::instance; }
FlxPoint& scroll() { return FlxG::camera->scroll; }

FlxSpriteGroup& groupOf(const std::string& role) {
    const std::string word = lowerCase(role);
    if (word == "dad" || word == "opponent") return *song().dadGroup;
    if (word == "gf" || word == "girlfriend") return *song().gfGroup;
    return *song().boyfriendGroup;
}

double getCharacterX(const std::string& role) { return groupOf(role).x(); }
double getCharacterY(const std::string& role) { return groupOf(role).y(); }
void setCharacterX(const std::string& role, double x) { groupOf(role).set_x(x); }
void setCharacterY(const std::string& role, double y) { groupOf(role).set_y(y); }

void characterDance(const std::string& role) {
    const std::string word = lowerCase(role);
    if (word == "dad") return song().dad->dance();
    if (word != "gf" && word != "girlfriend") return song().boyfriend->dance();
    if (song().gf) song().gf->dance();
}

void cameraSetTarget(const std::string& target) {
    const std::string word = lowerCase(CoolUtil::trim(target));
    if (word == "gf" || word == "girlfriend")
        song().moveCameraToGirlfriend();
    else
        song().moveCamera(word == "dad" || word == "opponent");
}

// For scripts, the camera's scroll is the point at the middle of the screen, not at its upper left corner.
double getCameraScrollX() { return scroll().x() + FlxG::width * 0.5; }
double getCameraScrollY() { return scroll().y() + FlxG::height * 0.5; }
void setCameraScroll(double x, double y) { scroll().set(x - FlxG::width * 0.5, y - FlxG::height * 0.5); }
void addCameraScroll(double x, double y) { scroll().add(x, y); }

double getCameraFollowX() { return song().camFollow->x(); }
double getCameraFollowY() { return song().camFollow->y(); }
void setCameraFollowPoint(double x, double y) { song().camFollow->setPosition(x, y); }
void addCameraFollowPoint(double x, double y) {
    setCameraFollowPoint(getCameraFollowX() + x, getCameraFollowY() + y);
}

void cameraShake(const std::string& camera, double intensity, double duration) {
    LuaUtils::cameraFromString(camera)->shake(intensity, duration);
}
void cameraFlash(const std::string& camera, const std::string& color, double duration, bool forced) {
    LuaUtils::cameraFromString(camera)->flash(CoolUtil::colorFromString(color), duration, nullptr, forced);
}
void cameraFade(const std::string& camera, const std::string& color, double duration, bool forced,
                bool fadeIn) {
    LuaUtils::cameraFromString(camera)->fade(CoolUtil::colorFromString(color), duration, fadeIn, nullptr,
                                             forced);
}

enum Axis { X, Y };
// The x or y of the point that `place` returns for an object. 0 if there is no such object.
template<class T, Axis axis, class Place> double axisOf(const std::string& path, Place place) {
    const auto object = LuaUtils::findObject(path).to<Ref<T>>();
    if (!object) return 0;
    const Ref<FlxPoint> point = place(*object);
    return axis == X ? point->x() : point->y();
}
template<Axis axis> double getMidpoint(const std::string& path) {
    return axisOf<FlxObject, axis>(path, [](FlxObject& object) { return object.getMidpoint(); });
}
template<Axis axis> double getGraphicMidpoint(const std::string& path) {
    return axisOf<FlxSprite, axis>(path, [](FlxSprite& sprite) { return sprite.getGraphicMidpoint(); });
}
template<Axis axis> double getScreenPosition(const std::string& path, const std::string& camera) {
    return axisOf<FlxObject, axis>(path, [&camera](FlxObject& object) {
        return object.getScreenPosition(nullptr, LuaUtils::cameraFromString(camera));
    });
}
}

void LuaFunctions::addCamera() {
    add("getCharacterX", &getCharacterX);
    add("setCharacterX", &setCharacterX);
    add("getCharacterY", &getCharacterY);
    add("setCharacterY", &setCharacterY);
    add("characterDance", &characterDance);
    add("cameraSetTarget", &cameraSetTarget);
    add("setCameraScroll", &setCameraScroll);
    add("setCameraFollowPoint", &setCameraFollowPoint);
    add("addCameraScroll", &addCameraScroll);
    add("addCameraFollowPoint", &addCameraFollowPoint);
    add("getCameraScrollX", &getCameraScrollX);
    add("getCameraScrollY", &getCameraScrollY);
    add("getCameraFollowX", &getCameraFollowX);
    add("getCameraFollowY", &getCameraFollowY);
    add("cameraShake", &cameraShake);
    add("cameraFlash", &cameraFlash);
    add("cameraFade", &cameraFade);
    add("getMidpointX", &getMidpoint<X>);
    add("getMidpointY", &getMidpoint<Y>);
    add("getGraphicMidpointX", &getGraphicMidpoint<X>);
    add("getGraphicMidpointY", &getGraphicMidpoint<Y>);
    add("getScreenPositionX", &getScreenPosition<X>, {"game"});
    add("getScreenPositionY", &getScreenPosition<Y>, {"game"});
}
