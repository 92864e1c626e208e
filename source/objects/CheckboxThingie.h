// The animated checkbox of an option. It follows the option's label.
#pragma once

#include "flixel/FlxSprite.h"

class CheckboxThingie final : public FlxSprite {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0, bool checked = false);

    Ref<FlxSprite> sprTracker; // the option's label
    bool daValue() const { return daValue_; }
    bool set_daValue(bool checked);
    bool copyAlpha = true;
    static constexpr double distanceToLabel = 30; // distance from the top of the label, in pixels
    double offsetX = 0, offsetY = 0;

    void animationFinished(const std::string& name);
    void update(double elapsed) override;
    void destroy() override;

private:
    void show(const char* name);

    bool daValue_ = false;
};
