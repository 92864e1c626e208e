// A radio button: a check box with a round picture. It reports clicks to its group, not to the screen.
#pragma once

#include "backend/ui/KelvoUICheckBox.h"

class KelvoUIRadioItem final : public KelvoUICheckBox {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0, const std::string& label = "", int textWidth = 100);
    // Has no effect, because radio buttons check the pointer in every frame anyway. Scripts may set it.
    bool forceNextUpdate = false;
    void boxGraphic() override { loadBox("kelvo-ui/radio"); }
};
