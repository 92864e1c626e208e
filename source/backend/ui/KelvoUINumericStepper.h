// A field for a number, with a plus and a minus button.
#pragma once

#include "backend/ui/KelvoUIInputText.h"

class KelvoUINumericStepper final : public KelvoUIInputText {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0, double step = 1, double value = 0, double min = -999,
              double max = 999, int decimals = 0, int width = 60, bool isPercent = false);

    static constexpr const char* CHANGE_EVENT = "numericstepper_change";

    // A typed number becomes the value when the keyboard focus ends or a button is pressed. ESCAPE discards
    // the typed number, unless the same key press also closes the screen.
    double value() const { return value_; }
    double set_value(double value);
    double min() const { return min_; }
    double set_min(double min);
    double max() const { return max_; }
    double set_max(double max);
    double step = 1;
    int decimals() const { return decimals_; }
    int set_decimals(int decimals);
    // Whether 0.5 is shown as 50%.
    bool isPercent() const { return isPercent_; }
    bool set_isPercent(bool isPercent);

    Function<void()> onValueChange; // called when the user has changed the value
    bool broadcastStepperEvent = true;

    Ref<FlxSprite> buttonPlus, buttonMinus;

    void _updateFilter();
    void _updateValue();
    void _internalOnChange();
    void setGraphicSize(double width = 0, double height = 0) override;
    void update(double elapsed) override;
    void focusEnded() override;
    void dropTyped() override;
    void destroy() override;

private:
    std::string shownValue() const;

    double value_ = 0, min_ = 0, max_ = 0;
    int decimals_ = 0;
    bool isPercent_ = false;
};
