// One section of the chart editor's grid: a checkerboard with lines between the sides and at each beat. Only
// rows in view are drawn.
#pragma once

#include "flixel/FlxObject.h"

class ChartingGridSprite final : public FlxObject {
public:
    static const Class& classTable();
    static constexpr int cellSize = 40; // pixels
    void init(int columns, int color1 = int(0xFFE6E6E6), int color2 = int(0xFFD8D8D8));

    int columns = 0;
    int rows() const { return rows_; }
    void set_rows(int rows);
    int spacing() const { return spacing_; } // pixels between rows
    void set_spacing(int spacing);
    // The cell in the upper left corner has the second colour.
    void loadGrid(int color1, int color2);

    List<int> stripes; // columns with a line at their left edge
    bool vortexLineEnabled = false;
    double vortexLineSpace = 0; // pixels from one beat to the next; 0: no lines

    void draw() override;

private:
    void recalcHeight();
    void drawOn(FlxCamera& camera) const;

    int rows_ = 16, spacing_ = 0;
    int color1_ = 0, color2_ = 0;
};
