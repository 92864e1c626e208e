// The animations of one object of the stage, which stands alone on a grid. All changes go into its record.
#pragma once

#include "backend/MusicBeatSubstate.h"
#include "states/editors/content/movePicture.h"

class FlxText;
class KelvoUIBox;
class KelvoUICheckBox;
class KelvoUIDropDownMenu;
class KelvoUIInputText;
class KelvoUINumericStepper;
class ModchartSprite;
class OutputLine;
class StageEditorMetaSprite;

class StageEditorAnimationSubstate final : public MusicBeatSubstate {
public:
    static const Class& classTable();
    void init(const Ref<StageEditorMetaSprite>& target, const Function<void()>& onEdit);

    Ref<StageEditorMetaSprite> target;
    Ref<ModchartSprite> sprite; // its double
    int curAnim = 0;            // the chosen entry
    double minZoom = 0.25;
    int maxZoom = 2;
    double holdingArrowsTime = 0;

    Ref<FlxTypedGroup> animsTxtGroup;
    Ref<KelvoUIBox> UI_animationbox;
    Ref<KelvoUIDropDownMenu> animationDropDown;
    Ref<KelvoUIInputText> animationInputText, animationNameInputText, animationIndicesInputText;
    Ref<KelvoUINumericStepper> animationFramerate;
    Ref<KelvoUICheckBox> animationLoopCheckBox;
    Ref<FlxText> mainAnimTxt;
    Ref<OutputLine> outputTxt;

    void create() override;
    void update(double elapsed) override;
    // Puts the editor's camera back. Belongs into the close callback, which runs however the page ends.
    void restoreView();

    void playAnim(const std::string& name, bool force = false);
    // Shows everything anew.
    void reloadAnimList(int selected = 0);

private:
    // Where the editor's camera was.
    struct View {
        double x = 0, y = 0, zoom = 1;
        Ref<FlxObject> target;
    };

    void addAnimationsUI();
    void showEntry(int index);
    void setMain();
    void addOrUpdate();
    void removeAnimation();

    List<Value> animations() const;
    std::string nameAt(int index) const;
    int indexOf(const std::string& name) const;
    std::string playing() const; // empty for none

    void showSprite();
    void updateText(int index);
    void updateTextColors();
    void chooseByKeys();
    void moveOffset(double elapsed);

    Function<void()> onEdit_;
    View view_;
    RightDrag drag_; // of the sprite
};
