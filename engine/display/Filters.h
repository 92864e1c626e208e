// Runs whole pictures through filters.
#pragma once

#include "display/DrawList.h"

// An empty texture of this size to draw into. It is reused as soon as nobody else holds a Ref to it.
Ref<Texture> borrowSurface(int width, int height);

// Applies the filters in order and returns the resulting picture. Skips objects that aren't filters.
Ref<Texture> applyFilters(const List<Ref<Object>>& filters, Ref<Texture> picture);
