// The box of a setting that is on or off. It plays its way from one to the other and stays beside its label.
#pragma once

#include "flixel/FlxSprite.h"

class CheckboxThingie final : public FlxSprite {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0, bool checked = false);

    Ref<FlxSprite> sprTracker; // the label
    bool daValue() const { return daValue_; }
    bool set_daValue(bool checked);
    bool copyAlpha = true;
    static constexpr double below = 30; // its label's upper edge
    double offsetX = 0, offsetY = 0;

    void animationFinished(const std::string& name);
    void update(double elapsed) override;
    void destroy() override;

private:
    void show(const char* name);

    bool daValue_ = false;
};
