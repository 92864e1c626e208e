// A bar that shows a value, such as the player's health, as a part of its range.
#pragma once

#include "flixel/FlxSprite.h"

enum class FlxBarFillDirection {
    LeftToRight,
    RightToLeft,
    TopToBottom,
    BottomToTop,
    HorizontalInsideOut,
    HorizontalOutsideIn,
    VerticalInsideOut,
    VerticalOutsideIn
};
template<> const Class& enumTable<FlxBarFillDirection>();

class FlxBar final : public FlxSprite {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0, FlxBarFillDirection direction = FlxBarFillDirection::LeftToRight,
              int width = 100, int height = 10, Value parent = {}, std::string variable = "", double min = 0,
              double max = 100, bool showBorder = false);

    FlxBar* createFilledBar(int empty, int fill, bool showBorder = false, int border = -1);
    // If the range is infinite, the bar looks empty.
    void setRange(double min, double max);
    // In every update, the bar takes its value from this member of `parent`.
    void setParent(Value parent, std::string variable);
    Value parent;
    std::string parentVariable;

    double min() const { return min_; }
    double max() const { return max_; }
    // Kept within the range.
    double value() const { return value_; }
    void set_value(double value);
    double percent() const { return fraction() * 100; }
    void set_percent(double percent) { set_value(min_ + (max_ - min_) * percent / 100); }
    // The bar fills in this number of steps. 0 means smoothly.
    int numDivisions() const { return numDivisions_; }
    void set_numDivisions(int divisions) { numDivisions_ = std::max(0, divisions); }
    FlxBarFillDirection fillDirection = FlxBarFillDirection::LeftToRight;
    // Called when the value reaches the lowest or the highest number of the range.
    Function<void()> emptyCallback, filledCallback;

    // Takes the parent's value now, without waiting for the next update.
    void updateBar();
    void update(double elapsed) override;
    void destroy() override;

protected:
    void drawOn(FlxCamera& camera) override;

private:
    double fraction() const;

    double min_ = 0, max_ = 100, value_ = 0;
    int numDivisions_ = 100;
    int emptyColor_ = int(0xFF005100), fillColor_ = int(0xFF00F400), borderColor_ = -1;
    bool showsBorder_ = false;
};
