/*
 * Fills an options page with rows for image quality and speed, and adds an animated character as a
 * sample for one of them. The base menu handles the rows, while `changeSelection()` shows the
 * character only when the anti-aliasing row is selected. The callbacks apply a changed setting to
 * the sprites already on the page or to the running game's frame rate.
 */
#include "options/GraphicsSettingsSubState.h"

#include "backend/ClientPrefs.h"
#include "flixel/FlxG.h"
#include "flixel/FlxGame.h"
#include "flixel/text/FlxText.h"
#include "objects/Character.h"

const Class& GraphicsSettingsSubState::classTable() {
    using Me = GraphicsSettingsSubState;
    static const Class& table = define<Me, BaseOptionsMenu>("options.GraphicsSettingsSubState")
                                    .constructor<>()
                                    .field("antialiasingOption", &Me::antialiasingOption)
                                    .field("boyfriend", &Me::boyfriend)
                                    .method("onChangeAntiAliasing", &Me::onChangeAntiAliasing)
                                    .method("onChangeFramerate", &Me::onChangeFramerate);
    return table;
}

void GraphicsSettingsSubState::init() {
    title = "Graphics Settings";
    rpcTitle = "Graphics Settings Menu";
    addRow("Low Quality",
           "If checked, disables some background details,\ndecreases loading times and improves performance.",
           "lowQuality");
    // Taken before the row is added, so the size is the index that the row will get: 1 if only
    // "Low Quality" precedes it.
    antialiasingOption = int(optionsArray.size());
    addRow("Anti-Aliasing",
           "If unchecked, disables anti-aliasing, increases performance\nat the cost of sharper visuals.",
           "antialiasing", {.onChange = bound(this, &GraphicsSettingsSubState::onChangeAntiAliasing)});
    addRow("Shaders",
           "If unchecked, disables shaders.\nIt's used for some visual effects, and also CPU intensive for "
           "weaker "
           "PCs.",
           "shaders");
    addRow("GPU Caching",
           "If checked, allows the GPU to be used for caching textures, decreasing RAM usage.\nDon't turn "
           "this on "
           "if you have a shitty Graphics Card.",
           "cacheOnGPU");
    const auto rate = addRow("Framerate", "Pretty self explanatory, isn't it?", "framerate",
                             {.type = OptionType::Int,
                              .minValue = 60,
                              .maxValue = 240,
                              .displayFormat = "%v FPS",
                              .onChange = bound(this, &GraphicsSettingsSubState::onChangeFramerate)});
    // The default is the window's refresh rate, kept within the limits given to `addRow()` above:
    // 144 stays 144, 360 becomes 240, and 50 becomes 60.
    rate->defaultValue = int(rate->bounded(FlxG::game->window()->refreshRate()));
    BaseOptionsMenu::init();
}

void GraphicsSettingsSubState::create() {
    // `changeSelection()` uses `boyfriend`, so the character must exist before the base menu is
    // created.
    boyfriend = make<Character>(840, 170, "bf", true);
    boyfriend->setGraphicSize(int(0.75 * boyfriend->width()));
    // Scaling alone would leave the hitbox at the old size.
    boyfriend->updateHitbox();
    boyfriend->dance();
    boyfriend->animation->finishCallback = [this](const std::string&) { boyfriend->dance(); };
    BaseOptionsMenu::create();
    insert(1, boyfriend); // above the background
}

void GraphicsSettingsSubState::changeSelection(int change) {
    BaseOptionsMenu::changeSelection(change);
    boyfriend->set_visible(curSelected == antialiasingOption);
}

void GraphicsSettingsSubState::onChangeAntiAliasing() {
    each<FlxSprite>([](FlxSprite& sprite) {
        // Text is left out and keeps its own smoothing, whatever the player chooses.
        if (!dynamic_cast<FlxText*>(&sprite)) sprite.set_antialiasing(ClientPrefs::data->antialiasing);
    });
}

void GraphicsSettingsSubState::onChangeFramerate() { ClientPrefs::applyFramerate(); }
