#pragma once

class FlxCamera;

struct ZoomRange {
    double usual, least, most;
};

// Moves an editor's camera by this frame's keys: J, K, L and I the view, E and Q the zoom, which R sets back.
// SHIFT makes it quicker, CONTROL slower. Tells whether the view has moved.
bool moveFreely(FlxCamera& camera, const ZoomRange& zoom, double elapsed);
