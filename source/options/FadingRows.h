// Rows that fade out where they would cover something else on the screen. Their own `alpha` doesn't change.
#pragma once

#include "flixel/group/FlxTypedGroup.h"

#include <limits>

class FadingRows final : public FlxTypedGroup {
public:
    static const Class& classTable();

    // Rows are fully visible between these y positions.
    double top = 0, bottom = std::numeric_limits<double>::infinity();
    double opacity = 1; // of all rows together
    void draw() override;

private:
    double opacityAt(double y) const;
};
