// A receptor: the arrow at the end of a lane, where notes must be hit.
#pragma once

#include "flixel/FlxSprite.h"
#include "shaders/RGBShaderReference.h"

class StrumNote final : public FlxSprite {
public:
    static const Class& classTable();
    void init(double x, double y, int lane, int player);
    // Creates a receptor and places it according to the player's settings.
    static Ref<StrumNote> createForLane(int lane, int player);
    // How far an opponent's receptor moves aside, in pixels, if `middleScroll` puts the player's receptors in
    // the middle.
    static double middleScrollOffset(int lane);

    Ref<RGBShaderReference> rgbShader;
    double resetAnim = 0;  // seconds until the resting arrow is shown again; 0: no change
    int noteData = 0;      // the lane
    double direction = 90; // the angle of the lane, in degrees; 90: vertical
    bool downScroll = false;
    bool sustainReduce = true; // cut off the parts of holds that have passed this receptor
    int player = 0;            // 0: opponent, 1: player

    const std::optional<std::string>& texture() const { return texture_; }
    void set_texture(const std::optional<std::string>& texture);
    bool useRGBShader = true;

    void reloadNote();
    // Adds the offset of the receptor's lane and side to `x`.
    void playerPosition();
    // `name` is "static", "pressed" or "confirm".
    void playAnim(const std::string& name, bool force = false);
    void update(double elapsed) override;

private:
    std::optional<std::string> texture_;
};
