// Lua functions that read the mouse, and that convert texts to colours.
#include "backend/CoolUtil.h"
#include "core/Unicode.h"
#include "flixel/FlxG.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "flixel/util/FlxColor.h"
#include "kelvolua/LuaFunctions.h"
#include "kelvolua/LuaUtils.h"

namespace {
FlxMouse::Button buttonOf(const std::string& name) {
    const std::string word = lowerCase(CoolUtil::trim(name));
    return word == "middle" ? FlxMouse::Middle : word == "right" ? FlxMouse::Right : FlxMouse::Left;
}

bool mouseClicked(const std::string& button) { return FlxG::mouse->justPressed(buttonOf(button)); }
bool mousePressed(const std::string& button) { return FlxG::mouse->pressed(buttonOf(button)); }
bool mouseReleased(const std::string& button) { return FlxG::mouse->justReleased(buttonOf(button)); }

// The position of the mouse in the coordinates of objects that don't scroll with the camera.
double getMouseX(const std::string& camera) {
    return FlxG::mouse->getScreenPosition(LuaUtils::cameraFromString(camera))->x();
}
double getMouseY(const std::string& camera) {
    return FlxG::mouse->getScreenPosition(LuaUtils::cameraFromString(camera))->y();
}

std::optional<int> colorOf(const std::string& text) { return FlxColor::fromString(text); }
std::optional<int> getColorFromHex(const std::string& digits) { return FlxColor::fromString("#" + digits); }
}

void LuaFunctions::addInput() {
    add("mouseClicked", &mouseClicked, {"left"});
    add("mousePressed", &mousePressed, {"left"});
    add("mouseReleased", &mouseReleased, {"left"});
    add("getMouseX", &getMouseX, {"game"});
    add("getMouseY", &getMouseY, {"game"});
    add("FlxColor", &colorOf);
    add("getColorFromName", &colorOf);
    add("getColorFromString", &colorOf);
    add("getColorFromHex", &getColorFromHex);
}
