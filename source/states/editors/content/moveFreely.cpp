/*
 * Turns the keys held in this frame into a zoom and a movement of the camera. Both are scaled by
 * the elapsed time, so they are equally fast at any frame rate. At most one of the zoom keys takes
 * effect in a frame: R comes before E, and E before Q.
 */
#include "states/editors/content/moveFreely.h"

#include "flixel/FlxG.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "states/editors/content/wantsToSave.h"

#include <algorithm>

bool moveFreely(FlxCamera& camera, const ZoomRange& range, double elapsed) {
    const FlxKeyboard& keys = *FlxG::keys;
    // SHIFT and CONTROL together cancel out, since 4 * 0.25 = 1. In a frame of 0.02 seconds
    // without them, a zoom of 1 grows to 1.02 and the view moves by 10 pixels.
    const double speed =
        elapsed * (keys.pressed(FlxKey::SHIFT) ? 4 : 1) * (keys.pressed(FlxKey::CONTROL) ? 0.25 : 1);
    // A zoom outside the range, such as a stage's own, stays until a key moves it back towards the range.
    const double zoom = camera.zoom();
    // R together with Control is left alone, so that a shortcut doesn't reset the zoom as well.
    if (keys.justPressed(FlxKey::R) && !holdsControl())
        camera.set_zoom(range.defaultZoom);
    else if (keys.pressed(FlxKey::E) && zoom < range.max)
        camera.set_zoom(std::min(range.max, zoom + zoom * speed));
    else if (keys.pressed(FlxKey::Q) && zoom > range.min)
        camera.set_zoom(std::max(range.min, zoom - zoom * speed));

    // Opposite keys held together give 0 and don't count as a movement.
    const int x = keys.pressed(FlxKey::L) - keys.pressed(FlxKey::J),
              y = keys.pressed(FlxKey::K) - keys.pressed(FlxKey::I);
    camera.scroll.add(500 * speed * x, 500 * speed * y);
    return x != 0 || y != 0;
}
