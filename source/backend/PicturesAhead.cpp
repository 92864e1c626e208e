#include "backend/PicturesAhead.h"

#include "backend/Paths.h"
#include "core/Background.h"
#include "core/Log.h"
#include "flixel/graphics/FlxGraphic.h"
#include "openfl/display/BitmapData.h"

static std::unique_ptr<Image> load(const std::string& path) {
    try {
        return std::make_unique<Image>(loadImage(path));
    } catch (const std::exception& error) {
        trace(error.what());
        return nullptr;
    }
}

void readAhead(const List<std::string>& pictures) {
    for (const std::string& name : pictures) {
        const std::string key = "images/" + name + ".png";
        if (!Paths::fileExists(key, "IMAGE")) continue;
        if (Paths::currentTrackedAssets.has(key)) {
            // Kept for the next screen.
            if (const auto graphic = Paths::image(name)) Paths::cacheBitmap(key, {}, graphic->bitmap());
            continue;
        }
        background([path = Paths::getPath(key, "IMAGE")] { return load(path); },
                   [key](std::unique_ptr<Image> image) {
                       // Whoever couldn't wait has read it himself.
                       if (!image || Paths::currentTrackedAssets.has(key)) return;
                       const auto graphic = Paths::cacheBitmap(key, {}, make<BitmapData>(std::move(*image)));
                       if (graphic) graphic->texture(); // on the graphics card, too
                   });
    }
}
