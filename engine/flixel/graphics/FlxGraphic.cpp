#include "flixel/graphics/FlxGraphic.h"

#include "flixel/FlxG.h"
#include "flixel/system/frontEnds/BitmapFrontEnd.h"

const Class& FlxGraphic::classTable() {
    static const Class& table =
        define<FlxGraphic, Object>("flixel.graphics.FlxGraphic")
            .staticMethod("fromBitmapData", &FlxGraphic::fromBitmapData, {false, nullptr, true})
            .staticMethod("fromRectangle", &FlxGraphic::fromRectangle, {false, nullptr})
            .field("key", &FlxGraphic::key)
            .field("persist", &FlxGraphic::persist)
            .field("destroyOnNoUse", &FlxGraphic::destroyOnNoUse)
            .property("bitmap", &FlxGraphic::bitmap, &FlxGraphic::set_bitmap, &FlxGraphic::bitmap_)
            .property("width", &FlxGraphic::width)
            .property("height", &FlxGraphic::height)
            .property("isDestroyed", &FlxGraphic::isDestroyed)
            .method("destroy", &FlxGraphic::destroy);
    return table;
}

void FlxGraphic::init(Ref<BitmapData> bitmap, std::string key) {
    this->key = std::move(key);
    set_bitmap(bitmap);
}

Ref<FlxGraphic> FlxGraphic::fromBitmapData(Ref<BitmapData> bitmap, bool unique,
                                           std::optional<std::string> key, bool cache) {
    if (!bitmap) return nullptr;
    if (cache) return FlxG::bitmap->add(bitmap, unique, key);
    return make<FlxGraphic>(bitmap, key.value_or(""));
}

Ref<FlxGraphic> FlxGraphic::fromRectangle(int width, int height, int color, bool unique,
                                          std::optional<std::string> key) {
    return FlxG::bitmap->create(width, height, color, unique, key);
}

void FlxGraphic::set_bitmap(Ref<BitmapData> bitmap) {
    bitmap_ = bitmap;
    if (!bitmap) return;
    width_ = bitmap->width();
    height_ = bitmap->height();
}

Texture* FlxGraphic::texture() const { return bitmap_ ? bitmap_->texture() : nullptr; }

void FlxGraphic::destroy() {
    isDestroyed_ = true;
    bitmap_ = nullptr;
}
