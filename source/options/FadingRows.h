// Rows that fade where they glide beneath something else on the screen. Their own `alpha` stays as it is.
#pragma once

#include "flixel/group/FlxTypedGroup.h"

#include <limits>

class FadingRows final : public FlxTypedGroup {
public:
    static const Class& classTable();

    // Rows show whole between these heights.
    double top = 0, bottom = std::numeric_limits<double>::infinity();
    double opacity = 1; // of all of them
    void draw() override;

private:
    double opacityAt(double y) const;
};
