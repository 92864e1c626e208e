// The player's settings with their defaults, except the key bindings.
#pragma once

#include "core/core.h"

class SaveVariables final : public Object {
public:
    static const Class& classTable();
    SaveVariables();
    void init() {}
    // For scripts: takes the values of the first fields, in their order. Null keeps the default. Existing
    // scripts pass exactly this many values, so the number must stay the same when fields are added.
    static constexpr std::size_t argumentCount = 42;
    template<class... Values>
    requires(sizeof...(Values) == argumentCount) void init(const Values&... values) {
        take(std::vector<Value>{values...});
    }

    bool downScroll = false, middleScroll = false, opponentStrums = true, showFPS = true, flashing = true,
         autoPause = true, antialiasing = true;
    std::string noteSkin = "Default", splashSkin = "Kelvo";
    double splashAlpha = 1;
    bool lowQuality = false, shaders = true;
    bool cacheOnGPU = false; // keeps pictures only on the graphics card
    int framerate = 60;
    bool camZooms = true, hideHud = false;
    int noteOffset = 0; // milliseconds
    // Three colours a lane, for normal and for pixel art.
    List<List<int>> arrowRGB, arrowRGBPixel;
    bool ghostTapping = true;
    std::string timeBarType = "Time Left";
    bool scoreZoom = true, noReset = false;
    double healthBarAlpha = 1, hitsoundVolume = 0;
    std::string pauseMusic = "Tea Time";
    int checkForUpdates = 2; // 0: never, 1: only tell the player, 2: also download
    bool comboStacking = true;
    Map gameplaySettings;  // read through ClientPrefs::getGameplaySetting()
    List<int> comboOffset; // rating x and y, combo digits x and y
    int ratingOffset = 0;  // milliseconds, like the hit windows below
    int epicWindow = 22, sickWindow = 45, goodWindow = 90, badWindow = 135;
    double safeFrames = 10; // half the width of the hit window, in 1/60 seconds
    bool guitarHeroSustains = true, discordRPC = true, loadingScreen = true, camMovement = true;
    std::string language = "en-US";
    // Whether scripts may use data such as the player's user name. Only scripts read this setting.
    bool intrusive = true;

private:
    void take(std::span<const Value> values);
};
