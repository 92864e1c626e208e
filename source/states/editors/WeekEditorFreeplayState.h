// The second page of the week editor: how the freeplay menu shows the week's songs.
#pragma once

#include "objects/HealthIcon.h"
#include "states/editors/content/WeekEditorPage.h"

class FlxSpriteGroup;
class KelvoUICheckBox;
class KelvoUIInputText;
class KelvoUINumericStepper;

class WeekEditorFreeplayState final : public WeekEditorPage {
public:
    static const Class& classTable();

    Ref<FlxSprite> bg;
    Ref<FlxTypedGroup> grpSongs;
    List<Ref<HealthIcon>> iconArray;
    int curSelected = 0;
    Ref<KelvoUINumericStepper> bgColorStepperR, bgColorStepperG, bgColorStepperB;
    Ref<KelvoUIInputText> iconInputText;
    Ref<KelvoUICheckBox> hideCheckbox;

    void create() override;
    void update(double elapsed) override;
    void UIEvent(const std::string& id, const Ref<Object>& sender);

    void addEditorBox();
    void addFreeplayUI();
    void reloadAllShit() override;
    void changeSelection(int change = 0);
    void updateBG();

protected:
    void takeKeys() override;

private:
    void addRow(const Value& song);
    // Changes one member of the selected song.
    void edit(int member, const Value& value);
    void applyColor();
    void pasteColor();

    Ref<FlxSpriteGroup> songWidgets_; // disabled while the week has no songs
    double scroll_ = 0;               // the row in the middle, which moves towards `curSelected`
};
