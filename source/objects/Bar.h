// A bar in a frame, such as the health bar. It has two colours, which meet at the current value.
#pragma once

#include "flixel/group/FlxSpriteGroup.h"

class Bar final : public FlxSpriteGroup {
public:
    static const Class& classTable();
    void init(double x, double y, const std::string& image = "normalUI/healthBar",
              Function<double()> valueFunction = nullptr, double lower = 0, double upper = 1);

    Ref<FlxSprite> leftBar, rightBar;
    Ref<FlxSprite> bg; // the frame, drawn above both colours
    // While `enabled` is true, update() calls this function and shows the result.
    Function<double()> valueFunction;
    bool enabled = true;

    double percent() const { return percent_; } // 0 to 100
    double set_percent(double percent);
    // The smallest and the largest value, as "min" and "max". Null counts as 0, but doesn't limit the value.
    Record bounds = {{"min", 0.0}, {"max", 1.0}};
    void setBounds(const Value& min, const Value& max);
    bool leftToRight() const { return leftToRight_; }
    bool set_leftToRight(bool leftToRight);
    // Null keeps the current colour.
    void setColors(std::optional<int> left = {}, std::optional<int> right = {});

    // The x coordinate where the two colours meet.
    double barCenter = 0;
    // The size of the coloured area, and its offset from the top left corner of the frame.
    int barWidth() const { return barWidth_; }
    int set_barWidth(int width);
    int barHeight() const { return barHeight_; }
    int set_barHeight(int height);
    FlxPoint barOffset{this, 3, 3};

    void updateBar();
    // Gives the coloured strips the size of `bg`, then calls updateBar().
    void regenerateClips();
    void update(double elapsed) override;
    void destroy() override;

private:
    double percentOf(double value) const;

    double percent_ = 0;
    bool leftToRight_ = true;
    int barWidth_ = 1, barHeight_ = 1;
};
