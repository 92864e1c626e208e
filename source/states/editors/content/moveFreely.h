#pragma once

class FlxCamera;

struct ZoomRange {
    double defaultZoom, min, max;
};

// Moves an editor's camera with the keys: J, K, L and I move the view, E and Q zoom, and R resets the zoom.
// SHIFT makes it faster, CONTROL slower. Returns whether the view has moved.
bool moveFreely(FlxCamera& camera, const ZoomRange& zoom, double elapsed);
