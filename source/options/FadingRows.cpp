/*
 * Draws a group's sprites at their own alpha, reduced by their distance outside a vertical band.
 */
#include "options/FadingRows.h"

#include "flixel/FlxSprite.h"

const Class& FadingRows::classTable() {
    static const Class& table = define<FadingRows, FlxTypedGroup>("options.FadingRows").constructor<>();
    return table;
}

double FadingRows::opacityAt(double y) const {
    constexpr double way = 40;
    // Depth is negative inside the band. A row 10 above `top` gets 1 - 10 / 40 = 0.75 of
    // `opacity`.
    const double depth = std::max(top - y, y - bottom);
    return opacity * std::clamp(1 - depth / way, 0.0, 1.0);
}

void FadingRows::draw() {
    each<FlxSprite>([this](FlxSprite& row) {
        if (!row.exists() || !row.visible()) return;
        const double alpha = row.alpha(), shown = opacityAt(row.y());
        if (shown <= 0) return;
        if (shown == 1) return row.draw();
        row.set_alpha(alpha * shown);
        row.draw();
        row.set_alpha(alpha);
    });
}
