// Panels as an editor has them: a menu bar, and two boxes of which one lies partly over the other.
#pragma once

#include "backend/MusicBeatState.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUIButton.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "backend/ui/KelvoUIRadioGroup.h"

class PanelScreen final : public MusicBeatState {
public:
    static const Class& classTable();
    void create() override;
    void UIEvent(const std::string& id, Ref<Object> sender);

    Ref<KelvoUIBox> menus, box, behind;
    Ref<KelvoUIButton> button, entry;
    Ref<KelvoUICheckBox> checkBox, covered;
    Ref<KelvoUIRadioGroup> list, row;
    Ref<KelvoUINumericStepper> stepper;
    Ref<KelvoUIDropDownMenu> stages;
    List<std::string> heard; // callbacks and events, in order
    std::string closesOn;    // the event that destroys the box

private:
    Function<void()> hear(const std::string& what) {
        return [this, what] { heard.push(what); };
    }
};
