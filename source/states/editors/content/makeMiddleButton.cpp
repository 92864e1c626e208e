/*
 * Centres a button first and then shifts it, so the distance doesn't depend on the button's width,
 * and a negative distance puts it left of the middle.
 */
#include "states/editors/content/makeMiddleButton.h"

#include "backend/ui/KelvoUIButton.h"

Ref<KelvoUIButton> makeMiddleButton(double distance, double y, const std::string& label,
                                    const Function<void()>& onClick) {
    const auto button = make<KelvoUIButton>(0, y, label, onClick);
    button->screenCenter(FlxAxes::X);
    button->set_x(button->x() + distance);
    return button;
}
