// A filter that changes a whole picture, such as what a camera has drawn. Subclasses supply the shader.
#pragma once

#include "display/DrawList.h"

class BitmapFilter : public Object {
public:
    static const Class& classTable();
    // The shader to draw the picture with. Null when the filter leaves the picture as it is.
    virtual Ref<Shading> shading() const { return nullptr; }
};
