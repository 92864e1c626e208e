#include "flixel/graphics/frames/FlxTileFrames.h"

const Class& FlxTileFrames::classTable() {
    static const Class& table =
        define<FlxTileFrames, FlxFramesCollection>("flixel.graphics.frames.FlxTileFrames")
            .staticMethod("fromGraphic", &FlxTileFrames::fromGraphic);
    return table;
}

Ref<FlxTileFrames> FlxTileFrames::fromGraphic(Ref<FlxGraphic> graphic, Ref<FlxPoint> size) {
    return cut(graphic, int(size->x()), int(size->y()));
}

Ref<FlxTileFrames> FlxTileFrames::cut(Ref<FlxGraphic> graphic, int width, int height) {
    if (!graphic) return nullptr;
    auto frames = make<FlxTileFrames>(graphic);
    if (width < 1 || height < 1) return frames;
    if (width == graphic->width() && height == graphic->height()) {
        // Often, many sprites are made from the same picture one after the other. They share its only frame.
        static Weak<FlxFrame> latest;
        Ref<FlxFrame> whole = latest.lock();
        if (whole && whole->parent == graphic && whole->width == width && whole->height == height)
            frames->pushFrame(whole);
        else
            latest = frames->addFrame("", 0, 0, width, height);
        return frames;
    }
    for (int y = 0; y + height <= graphic->height(); y += height)
        for (int x = 0; x + width <= graphic->width(); x += width) frames->addFrame("", x, y, width, height);
    return frames;
}
