// A receptor: the place at the end of a lane where its notes are hit.
#pragma once

#include "flixel/FlxSprite.h"
#include "shaders/RGBShaderReference.h"

class StrumNote final : public FlxSprite {
public:
    static const Class& classTable();
    void init(double x, double y, int lane, int player);
    // One at its place in the row of its side, as the player has set it up.
    static Ref<StrumNote> inRow(int lane, int player);
    // Where the opponent's lanes go when the player's stand in the middle.
    static double asideOfMiddle(int lane);

    Ref<RGBShaderReference> rgbShader;
    double resetAnim = 0;  // seconds until it rests again; 0: nothing is due
    int noteData = 0;      // the lane
    double direction = 90; // degrees: where its notes come from
    bool downScroll = false;
    bool sustainReduce = true; // holds are cut off at it
    int player = 0;            // 0: the opponent's, 1: the player's

    const std::optional<std::string>& texture() const { return texture_; }
    void set_texture(const std::optional<std::string>& texture);
    bool useRGBShader = true;

    void reloadNote();
    // Moves it to its place in the row of its side.
    void playerPosition();
    // "static", "pressed" or "confirm".
    void playAnim(const std::string& name, bool force = false);
    void update(double elapsed) override;

private:
    std::optional<std::string> texture_;
};
