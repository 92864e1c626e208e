// A circle or square that is filled like a pie chart, beginning at the top, for example to show progress.
#pragma once

#include "flixel/FlxSprite.h"

enum class FlxPieDialShape { Circle, Square };
template<> const Class& enumTable<FlxPieDialShape>();

class FlxPieDial final : public FlxSprite {
public:
    static const Class& classTable();
    // The dial fills in `frames` steps. The part within the inner radius always stays empty.
    void init(double x, double y, int radius, int color = -1, int frames = 36,
              FlxPieDialShape shape = FlxPieDialShape::Circle, bool clockwise = true, int innerRadius = 0);

    // How much of the dial is filled, 0 to 1.
    double amount() const { return amount_; }
    void set_amount(double amount);
    // Replaces the dial's colour if it is `from`. Later changes of the amount keep the new colour.
    FlxSprite* replaceColor(int from, int to);

private:
    void paint();

    double amount_ = 1;
    int radius_ = 0, innerRadius_ = 0, color_ = -1, steps_ = 36, painted_ = -1;
    FlxPieDialShape shape_ = FlxPieDialShape::Circle;
    bool clockwise_ = true;
};
