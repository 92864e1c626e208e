#include "objects/PixelSplashShaderRef.h"

#include "backend/CurrentSong.h"
#include "shaders/RGBPalette.h"

const Class& PixelSplashShaderRef::classTable() {
    using Me = PixelSplashShaderRef;
    static const Class& table =
        define<Me, Object>("objects.PixelSplashShaderRef")
            .constructor<>()
            .field("shader", &Me::shader)
            .property("enabled", &Me::enabled, &Me::set_enabled, &Me::enabled_)
            .property("pixelAmount", &Me::pixelAmount, &Me::set_pixelAmount, &Me::pixelAmount_)
            .method("copyValues", &Me::copyValues, {nullptr})
            .method("reset", &Me::reset);
    return table;
}

void PixelSplashShaderRef::init() {
    shader = make<PixelSplashShader>();
    reset();
    set_enabled(true);
    set_pixelAmount(CurrentSong::isPixelStage() ? CurrentSong::daPixelZoom : 1);
}

void PixelSplashShaderRef::reset() {
    for (const Ref<ShaderParameter>& color : {shader->r, shader->g, shader->b})
        color->value = List<double>{0, 0, 0};
}

bool PixelSplashShaderRef::set_enabled(bool enabled) {
    shader->mult->value = List<double>{enabled ? 1 : 0};
    return enabled_ = enabled;
}

double PixelSplashShaderRef::set_pixelAmount(double amount) {
    shader->uBlocksize->value = List<double>{amount, amount};
    return pixelAmount_ = amount;
}

void PixelSplashShaderRef::copyValues(const Ref<RGBPalette>& palette) {
    if (!palette) return void(set_enabled(false));
    // Copy the lists, because either shader may be changed later.
    const auto numbers = [](const Ref<ShaderParameter>& from, int count) {
        List<double> copy;
        for (int i = 0; i < count; ++i) copy.push(from->value.isList() ? from->value.at(i).toFloat() : 0);
        return copy;
    };
    shader->r->value = numbers(palette->shader->r, 3);
    shader->g->value = numbers(palette->shader->g, 3);
    shader->b->value = numbers(palette->shader->b, 3);
    shader->mult->value = numbers(palette->shader->mult, 1);
}
