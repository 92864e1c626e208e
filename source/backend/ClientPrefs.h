// The player's settings and key bindings, and the save slots that keep them.
#pragma once

#include "backend/SaveVariables.h"

#include <functional>

class ClientPrefs {
public:
    static const Class& classTable();

    static Ref<SaveVariables> data;
    static Ref<SaveVariables> defaultData;
    // Lists of codes by action.
    static Map keyBinds, gamepadBinds;
    static Map defaultKeys, defaultButtons;

    static void loadPrefs();
    static void saveSettings();
    // Of the settings: how many frames the game makes a second.
    static void applyFramerate();
    // Of the modifiers; the fallback counts only when `customDefaultValue` says so.
    static Value getGameplaySetting(const std::string& name, const Value& defaultValue = {},
                                    bool customDefaultValue = false);

    static void loadDefaultKeys();
    static void clearInvalidKeys(const std::string& action);
    // Null: both; true: only the gamepad's; false: only the keyboard's.
    static void resetKeys(std::optional<bool> controller = {});
    static void reloadVolumeKeys();
    static void toggleVolumeKeys(bool turnOn = true);
    // Scripts find them as statics of TitleState.
    static List<int> muteKeys, volumeDownKeys, volumeUpKeys;

    // Run at the end of loadPrefs(): what stands above this layer takes its settings there.
    static inline std::vector<std::function<void()>> onLoad;
    // Gives all of the above its first values.
    static void start();
};
