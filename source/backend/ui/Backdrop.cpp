#include "backend/ui/Backdrop.h"

#include "backend/ClientPrefs.h"
#include "backend/Paths.h"
#include "flixel/FlxG.h"
#include "flixel/addons/display/FlxBackdrop.h"
#include "flixel/addons/display/FlxGridOverlay.h"
#include "flixel/tweens/FlxTween.h"

#include <algorithm>

Ref<FlxSprite> makeBox(double x, double y, double width, double height, int color, double alpha) {
    const auto box = make<FlxSprite>(x, y);
    box->makeGraphic(1, 1, color);
    box->scale.set(width, height);
    box->updateHitbox();
    box->scrollFactor.set(0, 0);
    box->set_alpha(alpha);
    return box;
}

Ref<FlxSprite> makeVeil(double alpha) {
    return makeBox(0, 0, FlxG::width, FlxG::height, FlxColor::BLACK, alpha);
}

Ref<FlxSprite> makeBackdrop(int color) {
    const auto backdrop = make<FlxSprite>();
    backdrop->loadGraphic(Paths::image("menuDesat"));
    backdrop->set_antialiasing(ClientPrefs::data->antialiasing);
    backdrop->set_color(color);
    backdrop->scrollFactor.set(0, 0);
    const double scale = std::max({1.0, FlxG::width / backdrop->width(), FlxG::height / backdrop->height()});
    backdrop->scale.set(scale, scale);
    backdrop->updateHitbox();
    backdrop->screenCenter();
    return backdrop;
}

Ref<FlxSprite> makeGrid() {
    constexpr int cell = 80, tile = 2 * cell;
    const auto picture =
        FlxGridOverlay::createGrid(cell, cell, tile, tile, true, 0x33FFFFFF, FlxColor::TRANSPARENT);
    // The picture isn't cached, so that it is freed with the grid.
    const auto grid = make<FlxBackdrop>(make<FlxGraphic>(picture, ""));
    grid->velocity.set(40, 40);
    grid->set_alpha(0);
    FlxTween::tween(grid, {{"alpha", 1}}, 0.5, {.ease = FlxEase::quadOut});
    return grid;
}
