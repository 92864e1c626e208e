// The splash over a receptor after a good hit. "images/" + skin + ".json" contains its animations and
// colours.
#pragma once

#include "flixel/FlxSprite.h"
#include "objects/PixelSplashShaderRef.h"

class FlxTypedGroup;
class Note;
class StrumNote;

class NoteSplash final : public FlxSprite {
public:
    static const Class& classTable();
    void init(const std::optional<std::string>& skin = {});

    Ref<PixelSplashShaderRef> rgbShader;
    std::optional<std::string> skin;
    // The content of the skin's file: `animations` (here a map from names to records), `scale`, `allowRGB`,
    // `allowPixel`, `rgb` and unknown members. Shared by all splashes with this skin.
    const Record& config() const { return config_; }
    Record set_config(const Record& config);
    Ref<StrumNote> babyArrow; // the receptor that the splash follows
    // Names of animations by lane; add 4 to the lane for the second variant, 8 for the third, and so on.
    Map noteDataMap;
    int noteData = 0;
    // For the editor: shows the skin's own colours, even if the note or the chart disables them.
    bool usesSkinColors = false;

    // Without `skin`, loads the chart's splash skin, or else the one that the player has chosen.
    void loadSplash(const std::optional<std::string>& skin = {});
    // Shows the splash for a hit. When the animation ends, the splash calls kill().
    void spawnSplashNote(const Ref<Note>& note = nullptr, const std::optional<int>& noteData = {},
                         bool randomize = true);
    // Adds a new splash over a receptor, and removes splashes that have ended.
    static void showIn(const Ref<FlxTypedGroup>& group, const Ref<Note>& note,
                       const Ref<StrumNote>& receptor);
    // Plays the animation for `noteData`, or hides the splash if the skin has no such animation. Returns the
    // animation's name, or null if `noteDataMap` has none.
    std::optional<std::string> playDefaultAnim();
    void update(double elapsed) override;
    void destroy() override;

    static std::string DEFAULT_SKIN;
    static Map configs; // contents of skin files, by path
    static Record createConfig();
    // Null if the file doesn't exist. Throws if it can't be read, so that the editor doesn't replace it by
    // mistake.
    static Record readConfig(const std::string& path);
    static std::string getSplashSkinPostfix();
    static std::string postfixOf(const std::string& choice);
    // Loads a skin in advance, so that the first hit doesn't have to wait.
    static void preload(const std::string& skin);
    // Adds an animation, or changes the existing one of that name. Returns the changed `config`.
    static Record addAnimationToConfig(Record config, double scale, const std::string& name,
                                       const std::string& prefix, const List<int>& fps,
                                       const List<double>& offsets, const List<int>& indices, int noteData);

private:
    int chooseVariant(int lane) const;
    Ref<RGBPalette> paletteFor(const Record& settings, int lane) const;
    void applyEntry(const Record& entry);

    Record config_{nullptr};
};
