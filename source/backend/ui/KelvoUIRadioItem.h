// A check box with a round picture. It tells its group, not the screen.
#pragma once

#include "backend/ui/KelvoUICheckBox.h"

class KelvoUIRadioItem final : public KelvoUICheckBox {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0, const std::string& label = "", int textWidth = 100);
    bool forceNextUpdate = false; // for scripts that ask for it; a row looks for the pointer in each frame
    void boxGraphic() override { loadBox("kelvo-ui/radio"); }
};
