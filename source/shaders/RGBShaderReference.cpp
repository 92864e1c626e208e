#include "shaders/RGBShaderReference.h"

#include "flixel/FlxSprite.h"

const Class& RGBShaderReference::classTable() {
    using Me = RGBShaderReference;
    static const Class& table = define<Me, Object>("shaders.RGBShaderReference")
                                    .constructor<Ref<FlxSprite>, Ref<RGBPalette>>()
                                    .property("r", &Me::r, &Me::set_r, &Me::r_)
                                    .property("g", &Me::g, &Me::set_g, &Me::g_)
                                    .property("b", &Me::b, &Me::set_b, &Me::b_)
                                    .property("mult", &Me::mult, &Me::set_mult, &Me::mult_)
                                    .property("enabled", &Me::enabled, &Me::set_enabled, &Me::enabled_)
                                    .field("parent", &Me::parent)
                                    .property("_owner", &Me::owner, &Me::set_owner)
                                    .field("_original", &Me::original)
                                    .field("allowNew", &Me::allowNew)
                                    .method("cloneOriginal", &Me::cloneOriginal);
    return table;
}

void RGBShaderReference::init(const Ref<FlxSprite>& owner, const Ref<RGBPalette>& palette) {
    parent = original = palette;
    owner_ = owner;
    owner->shader = palette->shader;
    r_ = palette->r();
    g_ = palette->g();
    b_ = palette->b();
    mult_ = palette->mult();
}

Ref<FlxSprite> RGBShaderReference::owner() const { return owner_.lock(); }
void RGBShaderReference::set_owner(const Ref<FlxSprite>& owner) { owner_ = owner; }

int RGBShaderReference::set_r(int color) {
    if (allowNew && color != original->r()) cloneOriginal();
    return r_ = parent->set_r(color);
}

int RGBShaderReference::set_g(int color) {
    if (allowNew && color != original->g()) cloneOriginal();
    return g_ = parent->set_g(color);
}

int RGBShaderReference::set_b(int color) {
    if (allowNew && color != original->b()) cloneOriginal();
    return b_ = parent->set_b(color);
}

double RGBShaderReference::set_mult(double mult) {
    if (allowNew && mult != original->mult()) cloneOriginal();
    return mult_ = parent->set_mult(mult);
}

bool RGBShaderReference::set_enabled(bool enabled) {
    if (const Ref<FlxSprite> sprite = owner()) sprite->shader = enabled ? parent->shader : nullptr;
    return enabled_ = enabled;
}

void RGBShaderReference::cloneOriginal() {
    if (!allowNew) return;
    allowNew = false;
    if (parent != original) return;
    parent = make<RGBPalette>();
    parent->set_r(original->r());
    parent->set_g(original->g());
    parent->set_b(original->b());
    parent->set_mult(original->mult());
    if (const Ref<FlxSprite> sprite = owner()) sprite->shader = parent->shader;
}
