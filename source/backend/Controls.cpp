#include "backend/Controls.h"

#include "backend/ClientPrefs.h"
#include "flixel/FlxG.h"
#include "flixel/input/gamepad/FlxGamepadManager.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"

Ref<Controls> Controls::instance;

namespace {
constexpr int justPressedState = 2, pressedState = 1, justReleasedState = -1;

// The codes bound to an action, leaving out -1, which means "no key".
std::vector<int> codesIn(const Map& bindings, const std::string& action) {
    const auto codes = bindings ? bindings[action].to<List<int>>() : nullptr;
    std::vector<int> found;
    if (codes) std::ranges::remove_copy(codes, std::back_inserter(found), -1);
    return found;
}

// Whether menus need this action. Without a key for it, the player couldn't even open the page that binds
// keys.
bool isVital(const std::string& action) {
    return action == "accept" || action == "back" || action.starts_with("ui_");
}
}

const Class& Controls::classTable() {
    static const Class& table = define<Controls, Object>("backend.Controls")
                                    .constructor<>()
                                    .needed("instance", &instance)
                                    .needed("keyboardBinds", &Controls::keyboardBinds)
                                    .needed("gamepadBinds", &Controls::gamepadBinds)
                                    .field("controllerMode", &Controls::controllerMode)
                                    .property("UI_UP_P", &Controls::UI_UP_P)
                                    .property("UI_DOWN_P", &Controls::UI_DOWN_P)
                                    .property("UI_LEFT_P", &Controls::UI_LEFT_P)
                                    .property("UI_RIGHT_P", &Controls::UI_RIGHT_P)
                                    .property("NOTE_UP_P", &Controls::NOTE_UP_P)
                                    .property("NOTE_DOWN_P", &Controls::NOTE_DOWN_P)
                                    .property("NOTE_LEFT_P", &Controls::NOTE_LEFT_P)
                                    .property("NOTE_RIGHT_P", &Controls::NOTE_RIGHT_P)
                                    .property("UI_UP", &Controls::UI_UP)
                                    .property("UI_DOWN", &Controls::UI_DOWN)
                                    .property("UI_LEFT", &Controls::UI_LEFT)
                                    .property("UI_RIGHT", &Controls::UI_RIGHT)
                                    .property("NOTE_UP", &Controls::NOTE_UP)
                                    .property("NOTE_DOWN", &Controls::NOTE_DOWN)
                                    .property("NOTE_LEFT", &Controls::NOTE_LEFT)
                                    .property("NOTE_RIGHT", &Controls::NOTE_RIGHT)
                                    .property("UI_UP_R", &Controls::UI_UP_R)
                                    .property("UI_DOWN_R", &Controls::UI_DOWN_R)
                                    .property("UI_LEFT_R", &Controls::UI_LEFT_R)
                                    .property("UI_RIGHT_R", &Controls::UI_RIGHT_R)
                                    .property("NOTE_UP_R", &Controls::NOTE_UP_R)
                                    .property("NOTE_DOWN_R", &Controls::NOTE_DOWN_R)
                                    .property("NOTE_LEFT_R", &Controls::NOTE_LEFT_R)
                                    .property("NOTE_RIGHT_R", &Controls::NOTE_RIGHT_R)
                                    .property("ACCEPT", &Controls::ACCEPT)
                                    .property("BACK", &Controls::BACK)
                                    .property("PAUSE", &Controls::PAUSE)
                                    .property("RESET", &Controls::RESET)
                                    .method("justPressed", &Controls::justPressed)
                                    .method("pressed", &Controls::pressed)
                                    .method("justReleased", &Controls::justReleased)
                                    .method("_myGamepadJustPressed", &Controls::_myGamepadJustPressed)
                                    .method("_myGamepadPressed", &Controls::_myGamepadPressed)
                                    .method("_myGamepadJustReleased", &Controls::_myGamepadJustReleased);
    return table;
}

void Controls::init() {
    keyboardBinds = ClientPrefs::keyBinds;
    gamepadBinds = ClientPrefs::gamepadBinds;
}

bool Controls::justPressed(const std::string& action) const { return ask(action, justPressedState); }
bool Controls::pressed(const std::string& action) const { return ask(action, pressedState); }
bool Controls::justReleased(const std::string& action) const { return ask(action, justReleasedState); }

// Returns the keys or buttons that trigger an action. Most menus check "back" first, so a key that is bound
// to "back" and to another action only goes back. If an action that menus need has no other key, this returns
// its default keys. That happens easily: a player who taps ESCAPE to leave the prompt for "accept" binds
// ESCAPE to "accept". SPACE doesn't count as another key, because it plays previews in Freeplay. If "accept"
// gets its default keys, "back" does, too.
static List<int> codesOf(const std::string& action, const Map& bindings, const Map& defaults) {
    if (!isVital(action)) return bindings[action].to<List<int>>();
    const auto chosenFor = [&](const std::string& name) {
        const std::vector<int> codes = codesIn(bindings, name);
        return codes.empty() ? codesIn(defaults, name) : codes;
    };
    const std::vector<int> back = chosenFor("back"), others = chosenFor(action == "back" ? "accept" : action);
    const auto leadsBack = [&](int code) { return std::ranges::count(back, code) > 0; };
    const bool isLost = std::ranges::any_of(others, leadsBack) && std::ranges::all_of(others, [&](int code) {
                            return leadsBack(code) || code == FlxKey::SPACE;
                        });
    return List<int>(isLost ? codesIn(defaults, action) : chosenFor(action));
}

bool Controls::ask(const std::string& action, int state) const {
    if (FlxG::keys->checkKeyArrayState(codesOf(action, keyboardBinds, ClientPrefs::defaultKeys), state)) {
        controllerMode = false;
        return true;
    }
    return askGamepads(codesOf(action, gamepadBinds, ClientPrefs::defaultButtons), state);
}

bool Controls::askGamepads(const List<int>& buttons, int state) const {
    if (!buttons) return false;
    for (const int button : buttons) {
        if (button == -1 || !FlxG::gamepads->anyHasState(button, state)) continue;
        controllerMode = true;
        return true;
    }
    return false;
}

bool Controls::_myGamepadJustPressed(const List<int>& buttons) const {
    return askGamepads(buttons, justPressedState);
}
bool Controls::_myGamepadPressed(const List<int>& buttons) const {
    return askGamepads(buttons, pressedState);
}
bool Controls::_myGamepadJustReleased(const List<int>& buttons) const {
    return askGamepads(buttons, justReleasedState);
}
