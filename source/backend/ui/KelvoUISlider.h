// A bar with a handle to drag along it, and a label above.
#pragma once

#include "backend/ui/Widget.h"

class FlxText;

class KelvoUISlider final : public Widget {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0, Function<void(double)> callback = nullptr, double value = 0,
              double min = -999, double max = 999, double width = 200, int mainColor = -1,
              int handleColor = int(0xFFAAAAAA));

    static constexpr const char* CHANGE_EVENT = "slider_change";

    double value() const { return value_; }
    double set_value(double value);
    double min() const { return min_; }
    double set_min(double min);
    double max() const { return max_; }
    double set_max(double max);
    // How many decimals to show, and to pass to `onChange`. The value itself isn't rounded.
    int decimals() const { return decimals_; }
    int set_decimals(int decimals);
    std::string label() const;
    std::string set_label(const std::string& label);

    Function<void(double)> onChange; // if null, the screen gets no CHANGE_EVENT either
    bool broadcastSliderEvent = true;

    Ref<FlxSprite> bar;
    Ref<FlxText> minText, maxText, valueText;
    Ref<FlxSprite> handle;
    Ref<FlxText> labelText;
    bool movingHandle = false;
    // Set this to check the pointer in the next frame, even if it hasn't moved.
    bool forceNextUpdate = true;

    void _updatePositions();
    void _updateHandleX();
    void update(double elapsed) override;
    void destroy() override;

private:
    double rounded(double value) const;
    void drag();

    double value_ = 0, min_ = -999, max_ = 999;
    int decimals_ = 2;
};
