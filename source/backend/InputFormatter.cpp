#include "backend/InputFormatter.h"

#include "backend/CoolUtil.h"
#include "core/Split.h"
#include "flixel/FlxG.h"
#include "flixel/input/gamepad/FlxGamepadManager.h"
#include "flixel/input/keyboard/FlxKey.h"

const Class& InputFormatter::classTable() {
    static const Class& table = define<InputFormatter>("backend.InputFormatter")
                                    .staticMethod("getKeyName", &getKeyName)
                                    .staticMethod("getGamepadName", &getGamepadName);
    return table;
}

namespace {
// Returns "Scroll Lock" for "SCROLL_LOCK", and "---" for "NONE".
std::string spelledOut(const std::string& name) {
    if (name == "NONE") return "---";
    std::string text;
    for (const std::string& word : split(name, "_"))
        text += (text.empty() ? "" : " ") + CoolUtil::capitalize(word);
    return text;
}
}

std::string InputFormatter::getKeyName(int key) {
    static const std::unordered_map<int, const char*> names = {{FlxKey::NONE, "---"},
                                                               {FlxKey::BACKSPACE, "BckSpc"},
                                                               {FlxKey::CONTROL, "Ctrl"},
                                                               {FlxKey::ALT, "Alt"},
                                                               {FlxKey::CAPSLOCK, "Caps"},
                                                               {FlxKey::PAGEUP, "PgUp"},
                                                               {FlxKey::PAGEDOWN, "PgDown"},
                                                               {FlxKey::NUMPADMULTIPLY, "#*"},
                                                               {FlxKey::NUMPADPLUS, "#+"},
                                                               {FlxKey::NUMPADMINUS, "#-"},
                                                               {FlxKey::NUMPADPERIOD, "#."},
                                                               {FlxKey::SEMICOLON, ";"},
                                                               {FlxKey::COMMA, ","},
                                                               {FlxKey::PERIOD, "."},
                                                               {FlxKey::GRAVEACCENT, "`"},
                                                               {FlxKey::LBRACKET, "["},
                                                               {FlxKey::RBRACKET, "]"},
                                                               {FlxKey::QUOTE, "'"},
                                                               {FlxKey::PRINTSCREEN, "PrtScrn"}};
    if (key >= FlxKey::ZERO && key <= FlxKey::NINE) return std::to_string(key - FlxKey::ZERO);
    if (key >= FlxKey::NUMPADZERO && key <= FlxKey::NUMPADNINE)
        return "#" + std::to_string(key - FlxKey::NUMPADZERO);
    const auto name = names.find(key);
    return name != names.end() ? name->second : spelledOut(FlxKey::toString(key));
}

std::string InputFormatter::getGamepadName(int id) {
    struct Labels {
        const char *playStation, *xbox, *other;
    };
    static const std::unordered_map<int, Labels> labels = {
        {-1, {"---", "---", "---"}},
        {0, {"X", "A", "Action Down"}},
        {1, {"O", "B", "Action Right"}},
        {2, {"[", "X", "Action Left"}},
        {3, {"]", "Y", "Action Up"}},
        {4, {"L1", "LB", "L. Bumper"}},
        {5, {"R1", "RB", "R. Bumper"}},
        {6, {"Share", "Back", "Select"}},
        {7, {"Options", "Start", "Start"}},
        {8, {"L3", "LS", "Analog Click"}},
        {9, {"R3", "RS", "C. Click"}},
        {11, {"D. Up", "D. Up", "D. Up"}},
        {12, {"D. Down", "D. Down", "D. Down"}},
        {13, {"D. Left", "D. Left", "D. Left"}},
        {14, {"D. Right", "D. Right", "D. Right"}},
        {15, {"L2", "LT", "L. Trigger"}},
        {16, {"R2", "RT", "R. Trigger"}},
        {17, {"L2", "LT", "L. Trigger"}},
        {18, {"R2", "RT", "R. Trigger"}},
        {34, {"Up", "Up", "Up"}},
        {35, {"Right", "Right", "Right"}},
        {36, {"Down", "Down", "Down"}},
        {37, {"Left", "Left", "Left"}},
        {38, {"C. Up", "C. Up", "C. Up"}},
        {39, {"C. Right", "C. Right", "C. Right"}},
        {40, {"C. Down", "C. Down", "C. Down"}},
        {41, {"C. Left", "C. Left", "C. Left"}},
    };
    const auto known = labels.find(id);
    if (known == labels.end()) return spelledOut(FlxGamepadInputID::toString(id));
    const auto pad = FlxG::gamepads ? FlxG::gamepads->getFirstActiveGamepad() : nullptr;
    const auto model = pad ? pad->detectedModel : FlxGamepadModel::UNKNOWN;
    return model == FlxGamepadModel::PS4      ? known->second.playStation
           : model == FlxGamepadModel::XINPUT ? known->second.xbox
                                              : known->second.other;
}
