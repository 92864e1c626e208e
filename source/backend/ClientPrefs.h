// The player's settings and key bindings, and the save slots that keep them.
#pragma once

#include "backend/SaveVariables.h"

#include <functional>

class ClientPrefs {
public:
    static const Class& classTable();

    static Ref<SaveVariables> data;
    static Ref<SaveVariables> defaultData;
    // Lists of key and button codes, by action.
    static Map keyBinds, gamepadBinds;
    static Map defaultKeys, defaultButtons;

    static void loadPrefs();
    static void saveSettings();
    // Applies the setting `framerate` to the game.
    static void applyFramerate();
    // Returns a gameplay modifier, such as "songspeed". If the settings don't contain it, returns
    // the game's own default, or `defaultValue` if `customDefaultValue` is true.
    static Value getGameplaySetting(const std::string& name, const Value& defaultValue = {},
                                    bool customDefaultValue = false);

    static void loadDefaultKeys();
    // Removes -1, which means "no key", from the bindings of an action.
    static void clearInvalidKeys(const std::string& action);
    // Restores the default bindings: of the gamepad if `controller` is true, of the keyboard if it is false,
    // of both if it is null.
    static void resetKeys(std::optional<bool> controller = {});
    static void reloadVolumeKeys();
    static void toggleVolumeKeys(bool turnOn = true);
    // Scripts see these as statics of TitleState.
    static List<int> muteKeys, volumeDownKeys, volumeUpKeys;

    // Callbacks that loadPrefs() runs at its end. Other parts of the game use them to apply their settings.
    static inline std::vector<std::function<void()>> onLoad;
    // Called once at startup: creates the settings and bindings with their defaults.
    static void start();
};
