/*
 * Fills an options page with rows for note layout, input, timing and a few general settings.
 * `init()` describes each row by its label, its help text and the name of the setting it edits,
 * and then hands over to the base menu. Two rows have a callback that acts on a new value: one
 * passes it to the engine, the other plays a sample sound. The rows measured in milliseconds share
 * a local helper.
 */
#include "options/GameplaySettingsSubState.h"

#include "backend/ClientPrefs.h"
#include "backend/ui/MenuSounds.h"
#include "flixel/FlxG.h"

const Class& GameplaySettingsSubState::classTable() {
    using Me = GameplaySettingsSubState;
    static const Class& table = define<Me, BaseOptionsMenu>("options.GameplaySettingsSubState")
                                    .constructor<>()
                                    .method("onChangeAutoPause", &Me::onChangeAutoPause)
                                    .method("onChangeHitsoundVolume", &Me::onChangeHitsoundVolume);
    return table;
}

void GameplaySettingsSubState::init() {
    using enum OptionType;
    title = "Gameplay Settings";
    rpcTitle = "Gameplay Settings Menu";
    addRow("Downscroll", "If checked, notes go Down instead of Up, simple enough.", "downScroll");
    addRow("Middlescroll", "If checked, your notes get centered.", "middleScroll");
    addRow("Opponent Notes", "If unchecked, opponent notes get hidden.", "opponentStrums");
    addRow("Ghost Tapping",
           "If checked, you won't get misses from pressing keys\nwhile there are no notes able to be hit.",
           "ghostTapping");
    addRow("Auto Pause", "If checked, the game automatically pauses if the screen isn't on focus.",
           "autoPause", {.onChange = bound(this, &GameplaySettingsSubState::onChangeAutoPause)});
    addRow("Camera Movement", "If checked, the camera will move slightly to the pressed note direction.",
           "camMovement");
    addRow("Disable Reset Button", "If checked, pressing Reset won't do anything.", "noReset");
    addRow("Hitsound Volume", "Funny notes does \"Tick!\" when you hit them.", "hitsoundVolume",
           {.type = Percent,
            .changeValue = 0.1,
            .scrollSpeed = 1.6,
            .decimals = 1,
            .onChange = bound(this, &GameplaySettingsSubState::onChangeHitsoundVolume)});
    // Makes a row for whole milliseconds. Among the hit windows, a wider range gets a higher
    // `scrollSpeed`: 1 for 15 to 22, but 60 for 15 to 135.
    const auto addWindow = [this](const char* name, const char* description, const char* variable, int min,
                                  int max, int speed) {
        addRow(
            name, description, variable,
            {.type = Int, .minValue = min, .maxValue = max, .scrollSpeed = speed, .displayFormat = "%vms"});
    };
    // Of the rows made by this helper, only the offset can go below zero, because a hit can be
    // shifted either way.
    addWindow(
        "Rating Offset",
        "Changes how late/early you have to hit for a \"Sick!\"\nHigher values mean you have to hit later.",
        "ratingOffset", -30, 30, 20);
    // The four hit windows share the minimum of 15, while the maximum grows from 22 for "Epic!" to
    // 135 for "Bad".
    addWindow("Epic! Hit Window",
              "Changes the amount of time you have\nfor hitting a \"Epic!\" in milliseconds.", "epicWindow",
              15, 22, 1);
    addWindow("Sick! Hit Window",
              "Changes the amount of time you have\nfor hitting a \"Sick!\" in milliseconds.", "sickWindow",
              15, 45, 15);
    addWindow("Good Hit Window",
              "Changes the amount of time you have\nfor hitting a \"Good\" in milliseconds.", "goodWindow",
              15, 90, 30);
    addWindow("Bad Hit Window", "Changes the amount of time you have\nfor hitting a \"Bad\" in milliseconds.",
              "badWindow", 15, 135, 60);
    // Unlike the windows above, this row takes fractions, from 2 to 10 in steps of 0.1.
    addRow("Safe Frames", "Changes how many frames you have for\nhitting a note earlier or late.",
           "safeFrames",
           {.type = Float, .minValue = 2, .maxValue = 10, .changeValue = 0.1, .scrollSpeed = 5});
    addRow("Sustains as One Note",
           "If checked, Hold Notes can't be pressed if you miss,\nand count as a single Hit/Miss.\n"
           "Uncheck this if you prefer the old Input System.",
           "guitarHeroSustains");
    addRow("Intrusive Mode",
           "If checked, The mod will be allowed to use things like your PC username, wallpaper, among other "
           "things.\nIt will not touch actually personal information!",
           "intrusive");
    // A number instead of a checkbox, because the setting has three states.
    addRow("AUTO-UPDATES",
           "0 = OFF, 1 = Tell me About Updates but dont download them, 2 = Download Update ingame",
           "checkForUpdates", {.type = Int, .minValue = 0, .maxValue = 2, .scrollSpeed = 1});
    // Comes last, once the title and the rows above are in place.
    BaseOptionsMenu::init();
}

// `FlxG` has an auto-pause flag of its own, so the changed preference has to be copied to it.
void GameplaySettingsSubState::onChangeAutoPause() { FlxG::set_autoPause(ClientPrefs::data->autoPause); }
// Plays a sample at the chosen volume, so that the player can judge the new level by ear.
void GameplaySettingsSubState::onChangeHitsoundVolume() {
    playSound("hitsound", ClientPrefs::data->hitsoundVolume);
}
