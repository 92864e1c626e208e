// Connects a sprite to a palette that it shares with other sprites. When a colour is changed, the sprite gets
// its own copy of the palette.
#pragma once

#include "shaders/RGBPalette.h"

class FlxSprite;

class RGBShaderReference final : public Object {
public:
    static const Class& classTable();
    void init(const Ref<FlxSprite>& owner, const Ref<RGBPalette>& palette);

    int r() const { return r_; }
    int set_r(int color);
    int g() const { return g_; }
    int set_g(int color);
    int b() const { return b_; }
    int set_b(int color);
    double mult() const { return mult_; }
    double set_mult(double mult);
    // If disabled, the sprite is shown in its original colours.
    bool enabled() const { return enabled_; }
    bool set_enabled(bool enabled);

    Ref<RGBPalette> parent; // the palette in use: `original` or a copy of it
    Ref<RGBPalette> original;
    bool allowNew = true; // no copy has been made yet
    void cloneOriginal();

    Ref<FlxSprite> owner() const;
    void set_owner(const Ref<FlxSprite>& owner);

private:
    int r_ = 0, g_ = 0, b_ = 0;
    double mult_ = 1;
    bool enabled_ = true;
    Weak<FlxSprite> owner_; // a weak reference, because the sprite owns this object
};
