// Edits the animations of one stage object, which is shown alone on a grid. All changes go straight into the
// object's record.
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
    Ref<ModchartSprite> sprite; // an opaque copy of `target`, which shows its animations
    int curAnim = 0;            // the selected entry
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
    // Restores the view of the editor's camera. Call this in `closeCallback`, which runs no matter how this
    // screen is closed.
    void restoreView();

    void playAnim(const std::string& name, bool force = false);
    // Updates the object, the list and the menu.
    void reloadAnimList(int selected = 0);

private:
    // The camera's view before this screen opened.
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
    std::string playing() const; // empty if no animation is playing

    void showSprite();
    void updateText(int index);
    void updateTextColors();
    void chooseByKeys();
    void moveOffset(double elapsed);

    Function<void()> onEdit_;
    std::string knownTexts_; // `animationTexts()` after the last showEntry(), "Add/Update" or "Remove"
    View view_;
    RightDrag drag_; // moves the sprite
};
