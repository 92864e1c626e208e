// What changes a whole picture.
#pragma once

#include "display/DrawList.h"

class BitmapFilter : public Object {
public:
    static const Class& classTable();
    // Null: the picture stays as it is.
    virtual Ref<Shading> shading() const { return nullptr; }
};
