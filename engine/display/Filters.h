// Runs whole pictures through filters.
#pragma once

#include "display/DrawList.h"

// Returns a transparent texture of this size to draw into. The texture is reused for later calls as soon as
// the caller has dropped all Refs to it.
Ref<Texture> borrowSurface(int width, int height);

// Applies the filters in order and returns the resulting picture. Skips objects that aren't filters.
Ref<Texture> applyFilters(const List<Ref<Object>>& filters, Ref<Texture> picture);
