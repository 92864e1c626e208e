// A bar of two colours that shows a share, within a frame.
#pragma once

#include "flixel/group/FlxSpriteGroup.h"

class Bar final : public FlxSpriteGroup {
public:
    static const Class& classTable();
    void init(double x, double y, const std::string& image = "normalUI/healthBar",
              Function<double()> valueFunction = nullptr, double lower = 0, double upper = 1);

    Ref<FlxSprite> leftBar, rightBar;
    Ref<FlxSprite> bg; // the frame, above both
    // Asked in every frame while the bar is enabled.
    Function<double()> valueFunction;
    bool enabled = true;

    double percent() const { return percent_; } // 0 to 100
    double set_percent(double percent);
    // "min" and "max" of the value; null: no bound.
    Record bounds = {{"min", 0.0}, {"max", 1.0}};
    void setBounds(const Value& min, const Value& max);
    bool leftToRight() const { return leftToRight_; }
    bool set_leftToRight(bool leftToRight);
    // Null leaves the colour.
    void setColors(std::optional<int> left = {}, std::optional<int> right = {});

    // Where the colours meet, in the world.
    double barCenter = 0;
    // The part inside the frame, and where it begins.
    int barWidth() const { return barWidth_; }
    int set_barWidth(int width);
    int barHeight() const { return barHeight_; }
    int set_barHeight(int height);
    FlxPoint barOffset{this, 3, 3};

    void updateBar();
    void regenerateClips();
    void update(double elapsed) override;
    void destroy() override;

private:
    double percentOf(double value) const;

    double percent_ = 0;
    bool leftToRight_ = true;
    int barWidth_ = 1, barHeight_ = 1;
};
