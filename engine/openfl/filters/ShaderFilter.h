// Applies a shader to a whole picture, for example to everything that a camera draws.
#pragma once

#include "display/BitmapFilter.h"

class ShaderFilter final : public BitmapFilter {
public:
    static const Class& classTable();
    void init(Ref<Shading> shader) { this->shader = shader; }
    Ref<Shading> shading() const override { return shader; }

    Ref<Shading> shader;
};
