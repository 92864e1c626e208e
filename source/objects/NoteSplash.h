// The burst over a receptor when a note is hit. A file beside its sheet, "images/" + skin + ".json", says how
// it moves and is coloured.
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
    // What the skin's file holds: `animations`, here a map from name to record, `scale`, `allowRGB`,
    // `allowPixel`, `rgb` and whatever else. Shared by all splashes of a skin.
    const Record& config() const { return config_; }
    Record set_config(const Record& config);
    Ref<StrumNote> babyArrow; // the receptor that it follows
    Map noteDataMap;          // animation names by lane, plus 4 for each further variant
    int noteData = 0;
    bool usesSkinColors = false; // it shows the skin's colours, whatever players and charts say

    // Without a skin that of the chart, else the one that the player has chosen.
    void loadSplash(const std::optional<std::string>& skin = {});
    // Shows it for a hit. It kills itself at its end.
    void spawnSplashNote(const Ref<Note>& note = nullptr, const std::optional<int>& noteData = {},
                         bool randomize = true);
    // A new one over a receptor; those that have ended leave the group.
    static void showIn(const Ref<FlxTypedGroup>& group, const Ref<Note>& note,
                       const Ref<StrumNote>& receptor);
    // Null when the lane has none; then it hides.
    std::optional<std::string> playDefaultAnim();
    void update(double elapsed) override;
    void destroy() override;

    static std::string DEFAULT_SKIN;
    static Map configs; // by path
    static Record createConfig();
    // Null without the file. Throws for a broken one: whoever writes it back must not lose it.
    static Record readConfig(const std::string& path);
    static std::string getSplashSkinPostfix();
    static std::string postfixOf(const std::string& choice);
    // Loads a skin, so that no hit has to wait for it.
    static void prepare(const std::string& skin);
    // Changes the animation if there is one of that name.
    static Record addAnimationToConfig(Record config, double scale, const std::string& name,
                                       const std::string& prefix, const List<int>& fps,
                                       const List<double>& offsets, const List<int>& indices, int noteData);

private:
    int chooseVariant(int lane) const;
    Ref<RGBPalette> paletteFor(const Record& settings, int lane) const;
    void applyEntry(const Record& entry);

    Record config_{nullptr};
};
