// Runs whole pictures through filters.
#pragma once

#include "display/DrawList.h"

// Returns a transparent texture of this size to draw into. The texture is reused as soon as nobody holds a
// Ref to it any more.
Ref<Texture> borrowSurface(int width, int height);

// Applies the filters in order and returns the resulting picture. Skips objects that aren't filters.
Ref<Texture> applyFilters(const List<Ref<Object>>& filters, Ref<Texture> picture);
