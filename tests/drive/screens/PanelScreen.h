// Panels as in an editor: a menu bar, and two boxes, one of which covers a part of the other.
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
    List<std::string> heard; // names of the callbacks and events so far, in order
    std::string closesOn;    // the name of the event that destroys `box`

private:
    Function<void()> hear(const std::string& what) {
        return [this, what] { heard.push(what); };
    }
};
