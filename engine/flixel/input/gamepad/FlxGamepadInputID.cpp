#include "flixel/input/gamepad/FlxGamepadInputID.h"

#include <algorithm>

namespace {
using ID = FlxGamepadInputID;
constexpr std::pair<const char*, int> names[] = {
    {"ANY", ID::ANY},
    {"NONE", ID::NONE},
    {"A", ID::A},
    {"B", ID::B},
    {"X", ID::X},
    {"Y", ID::Y},
    {"LEFT_SHOULDER", ID::LEFT_SHOULDER},
    {"RIGHT_SHOULDER", ID::RIGHT_SHOULDER},
    {"BACK", ID::BACK},
    {"START", ID::START},
    {"LEFT_STICK_CLICK", ID::LEFT_STICK_CLICK},
    {"RIGHT_STICK_CLICK", ID::RIGHT_STICK_CLICK},
    {"GUIDE", ID::GUIDE},
    {"DPAD_UP", ID::DPAD_UP},
    {"DPAD_DOWN", ID::DPAD_DOWN},
    {"DPAD_LEFT", ID::DPAD_LEFT},
    {"DPAD_RIGHT", ID::DPAD_RIGHT},
    {"LEFT_TRIGGER_BUTTON", ID::LEFT_TRIGGER_BUTTON},
    {"RIGHT_TRIGGER_BUTTON", ID::RIGHT_TRIGGER_BUTTON},
    {"LEFT_TRIGGER", ID::LEFT_TRIGGER},
    {"RIGHT_TRIGGER", ID::RIGHT_TRIGGER},
    {"LEFT_ANALOG_STICK", ID::LEFT_ANALOG_STICK},
    {"RIGHT_ANALOG_STICK", ID::RIGHT_ANALOG_STICK},
    {"DPAD", ID::DPAD},
    {"TILT_PITCH", ID::TILT_PITCH},
    {"TILT_ROLL", ID::TILT_ROLL},
    {"POINTER_X", ID::POINTER_X},
    {"POINTER_Y", ID::POINTER_Y},
    {"EXTRA_0", ID::EXTRA_0},
    {"EXTRA_1", ID::EXTRA_1},
    {"EXTRA_2", ID::EXTRA_2},
    {"EXTRA_3", ID::EXTRA_3},
    {"LEFT_STICK_DIGITAL_UP", ID::LEFT_STICK_DIGITAL_UP},
    {"LEFT_STICK_DIGITAL_RIGHT", ID::LEFT_STICK_DIGITAL_RIGHT},
    {"LEFT_STICK_DIGITAL_DOWN", ID::LEFT_STICK_DIGITAL_DOWN},
    {"LEFT_STICK_DIGITAL_LEFT", ID::LEFT_STICK_DIGITAL_LEFT},
    {"RIGHT_STICK_DIGITAL_UP", ID::RIGHT_STICK_DIGITAL_UP},
    {"RIGHT_STICK_DIGITAL_RIGHT", ID::RIGHT_STICK_DIGITAL_RIGHT},
    {"RIGHT_STICK_DIGITAL_DOWN", ID::RIGHT_STICK_DIGITAL_DOWN},
    {"RIGHT_STICK_DIGITAL_LEFT", ID::RIGHT_STICK_DIGITAL_LEFT},
};
}

const Class& FlxGamepadInputID::classTable() {
    static const Class& table = [&]() -> const Class& {
        ClassBuilder<ID> builder = define<ID>("flixel.input.gamepad.FlxGamepadInputID");
        for (const auto& [name, code] : names) builder.constant(name, code);
        return builder.staticProperty("fromStringMap", &fromStringMap)
            .staticProperty("toStringMap", &toStringMap);
    }();
    return table;
}

std::optional<int> FlxGamepadInputID::fromString(std::string_view name) {
    const auto found =
        std::ranges::find(names, name, [](const auto& entry) { return std::string_view(entry.first); });
    return found == std::end(names) ? std::nullopt : std::optional(found->second);
}

std::string FlxGamepadInputID::toString(int code) {
    const auto found = std::ranges::find(names, code, [](const auto& entry) { return entry.second; });
    return found == std::end(names) ? "NONE" : found->first;
}

Map FlxGamepadInputID::fromStringMap() {
    Map map;
    for (const auto& [name, code] : names) map.set(name, code);
    return map;
}

Map FlxGamepadInputID::toStringMap() {
    Map map;
    for (const auto& [name, code] : names) map.set(code, name);
    return map;
}
