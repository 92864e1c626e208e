// Whole pictures that go through shaders, and the surfaces that they need.
#pragma once

#include "display/DrawList.h"

// An empty texture of this size to draw into; it may be given out again as soon as nobody holds it.
Ref<Texture> borrowSurface(int width, int height);

// The picture after all filters, in order; things in the list that are no filters are passed by.
Ref<Texture> applyFilters(const List<Ref<Object>>& filters, Ref<Texture> picture);
