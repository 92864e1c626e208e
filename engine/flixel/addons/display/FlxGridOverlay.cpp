/*
 * Builds a two-coloured bitmap pixel by pixel and puts it into sprites. overlay() calls create(),
 * which calls createGrid(), so the same cell rules hold for all three. Negative sizes are replaced
 * on the way, before the bitmap is made.
 */
#include "flixel/addons/display/FlxGridOverlay.h"

#include "flixel/FlxG.h"

const Class& FlxGridOverlay::classTable() {
    static const Class& table =
        define<FlxGridOverlay>("flixel.addons.display.FlxGridOverlay")
            .staticMethod("createGrid", &createGrid)
            .staticMethod("create", &create, {10, 10, -1, -1, true, firstColor, secondColor})
            .staticMethod("overlay", &overlay, {10, 10, -1, -1, true, firstColor, secondColor});
    return table;
}

Ref<BitmapData> FlxGridOverlay::createGrid(int cellWidth, int cellHeight, int width, int height,
                                           bool alternate, int color1, int color2) {
    // The bitmap starts out filled with `color1`, so the loop only has to write the cells of
    // `color2`.
    auto grid = make<BitmapData>(width, height, true, color1);
    // Both cell sizes are divisors below, so they must be at least 1.
    cellWidth = std::max(1, cellWidth);
    cellHeight = std::max(1, cellHeight);
    std::uint32_t* pixel = grid->image().pixels.data();
    for (int y = 0; y < grid->height(); ++y)
        for (int x = 0; x < grid->width(); ++x, ++pixel) {
            // With cells of 10 by 10, pixel (10, 0) gives 1 + 0, which is odd, and takes `color2`.
            // Pixel (10, 10) gives 1 + 1 and keeps `color1`. Without `alternate` the row counts as
            // 0, which leaves vertical stripes.
            const int row = alternate ? y / cellHeight : 0;
            if ((x / cellWidth + row) % 2) *pixel = std::uint32_t(color2);
        }
    return grid;
}

Ref<FlxSprite> FlxGridOverlay::create(int cellWidth, int cellHeight, int width, int height, bool alternate,
                                      int color1, int color2) {
    auto sprite = make<FlxSprite>();
    sprite->set_pixels(createGrid(cellWidth, cellHeight, width < 0 ? FlxG::width : width,
                                  height < 0 ? FlxG::height : height, alternate, color1, color2));
    return sprite;
}

Ref<FlxSprite> FlxGridOverlay::overlay(Ref<FlxSprite> sprite, int cellWidth, int cellHeight, int width,
                                       int height, bool alternate, int color1, int color2) {
    // Negative sizes are resolved here because create() would replace them with the game's size.
    const Ref<FlxSprite> grid =
        create(cellWidth, cellHeight, width < 0 ? sprite->frameWidth() : width,
               height < 0 ? sprite->frameHeight() : height, alternate, color1, color2);
    grid->stamp(sprite);
    return grid;
}
