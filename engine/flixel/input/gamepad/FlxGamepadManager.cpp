#include "flixel/input/gamepad/FlxGamepadManager.h"

#include <SDL2/SDL.h>

#include <algorithm>

const Class& FlxGamepadManager::classTable() {
    using Me = FlxGamepadManager;
    static const Class& table = define<Me, Object>("flixel.input.gamepad.FlxGamepadManager")
                                    .readOnly("lastActive", &Me::lastActive)
                                    .property("numActiveGamepads", &Me::numActiveGamepads)
                                    .method("getByID", &Me::getByID)
                                    .method("getActiveGamepads", &Me::getActiveGamepads)
                                    .method("getFirstActiveGamepad", &Me::getFirstActiveGamepad)
                                    .method("anyHasState", &Me::anyHasState)
                                    .method("anyPressed", &Me::anyPressed)
                                    .method("anyJustPressed", &Me::anyJustPressed)
                                    .method("anyJustReleased", &Me::anyJustReleased)
                                    .method("anyInput", &Me::anyInput);
    return table;
}

List<Ref<FlxGamepad>> FlxGamepadManager::getActiveGamepads() const {
    List<Ref<FlxGamepad>> active;
    for (const Ref<FlxGamepad>& pad : pads_)
        if (pad) active.push(pad);
    return active;
}

bool FlxGamepadManager::anyHasState(int button, int state) const {
    return std::ranges::any_of(
        pads_, [&](const Ref<FlxGamepad>& pad) { return pad && pad->checkStatus(button, state); });
}

void FlxGamepadManager::plug(int deviceIndex) {
    SDL_GameController* controller = SDL_GameControllerOpen(deviceIndex);
    if (!controller) return;
    const int instance = SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(controller));
    if (ids_.contains(instance)) return SDL_GameControllerClose(controller);
    const auto gap = std::ranges::find_if(pads_, [](const Ref<FlxGamepad>& pad) { return !pad; });
    const int id = int(gap - pads_.begin());
    pads_.set(id, make<FlxGamepad>(id, controller));
    ids_[instance] = id;
}

void FlxGamepadManager::unplug(int instance) {
    const Ref<FlxGamepad> pad = find(instance);
    if (!pad) return;
    pad->states.releaseAll();
    unplugged_.push_back(pad->id);
    ids_.erase(instance);
    if (lastActive == pad) lastActive = nullptr;
}

Ref<FlxGamepad> FlxGamepadManager::find(int instance) const {
    const auto found = ids_.find(instance);
    return found == ids_.end() ? nullptr : pads_[found->second];
}

void FlxGamepadManager::endFrame() {
    for (const int id : std::exchange(unplugged_, {})) pads_.set(id, nullptr);
    for (const Ref<FlxGamepad>& pad : pads_)
        if (pad) pad->states.endFrame();
}

void FlxGamepadManager::dropJustPressed() {
    for (const Ref<FlxGamepad>& pad : pads_)
        if (pad) pad->states.dropJustPressed();
}
