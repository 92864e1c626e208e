#include "openfl/geom/ColorTransform.h"

const Class& ColorTransform::classTable() {
    using Me = ColorTransform;
    static const Class& table =
        define<Me, Object>("openfl.geom.ColorTransform")
            .constructor<double, double, double, double, double, double, double, double>(
                {1, 1, 1, 1, 0, 0, 0, 0})
            .field("redMultiplier", &Me::redMultiplier)
            .field("greenMultiplier", &Me::greenMultiplier)
            .field("blueMultiplier", &Me::blueMultiplier)
            .field("alphaMultiplier", &Me::alphaMultiplier)
            .field("redOffset", &Me::redOffset)
            .field("greenOffset", &Me::greenOffset)
            .field("blueOffset", &Me::blueOffset)
            .field("alphaOffset", &Me::alphaOffset);
    return table;
}

void ColorTransform::init(double redMultiplier, double greenMultiplier, double blueMultiplier,
                          double alphaMultiplier, double redOffset, double greenOffset, double blueOffset,
                          double alphaOffset) {
    this->redMultiplier = redMultiplier;
    this->greenMultiplier = greenMultiplier;
    this->blueMultiplier = blueMultiplier;
    this->alphaMultiplier = alphaMultiplier;
    this->redOffset = redOffset;
    this->greenOffset = greenOffset;
    this->blueOffset = blueOffset;
    this->alphaOffset = alphaOffset;
}

void ColorTransform::copyFrom(const ColorTransform& other) {
    init(other.redMultiplier, other.greenMultiplier, other.blueMultiplier, other.alphaMultiplier,
         other.redOffset, other.greenOffset, other.blueOffset, other.alphaOffset);
}
