// A filter that changes a whole picture, such as that of a camera.
#pragma once

#include "display/DrawList.h"

class BitmapFilter : public Object {
public:
    static const Class& classTable();
    // Null when the filter leaves the picture as it is.
    virtual Ref<Shading> shading() const { return nullptr; }
};
