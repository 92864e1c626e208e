// Draws a whole picture with a shader, for example that of a camera.
#pragma once

#include "display/BitmapFilter.h"

class ShaderFilter final : public BitmapFilter {
public:
    static const Class& classTable();
    void init(Ref<Shading> shader) { this->shader = shader; }
    Ref<Shading> shading() const override { return shader; }

    Ref<Shading> shader;
};
