// Changes all colours of a picture: the multipliers are applied first, then the offsets are added (-255 to
// 255).
#pragma once

#include "core/core.h"

class ColorTransform final : public Object {
public:
    ColorTransform() = default;
    explicit ColorTransform(Object* owner) : Object(owner) {}
    static const Class& classTable();
    void init(double redMultiplier = 1, double greenMultiplier = 1, double blueMultiplier = 1,
              double alphaMultiplier = 1, double redOffset = 0, double greenOffset = 0, double blueOffset = 0,
              double alphaOffset = 0);
    void copyFrom(const ColorTransform& other);

    double redMultiplier = 1, greenMultiplier = 1, blueMultiplier = 1, alphaMultiplier = 1;
    double redOffset = 0, greenOffset = 0, blueOffset = 0, alphaOffset = 0;

protected:
    const Class& partClass() const override { return classTable(); }
};
