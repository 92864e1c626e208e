// The character editor. It shows a character as songs will show it, together with two silhouettes. The user
// can move the camera freely, and edits the character's file in panels.
#pragma once

#include "backend/MusicBeatState.h"
#include "flixel/group/FlxSpriteGroup.h"
#include "flixel/text/FlxTextFormat.h"
#include "flixel/util/FlxColor.h"
#include "states/editors/content/OpenedFile.h"
#include "states/editors/content/UnsavedWork.h"
#include "states/editors/content/movePicture.h"

class Bar;
class Character;
class FileDialogHandler;
class FlxText;
class HealthIcon;
class KelvoFlxAnimate;
class KelvoUIBox;
class KelvoUICheckBox;
class KelvoUIDropDownMenu;
class KelvoUIInputText;
class KelvoUINumericStepper;
class OutputLine;

class CharacterEditorState final : public MusicBeatState {
public:
    static const Class& classTable();
    void init(const std::optional<std::string>& character = {}, bool goToPlayState = true);

    Ref<Character> character;
    Ref<FlxSprite> ghost;              // a still picture behind the character
    Ref<KelvoFlxAnimate> animateGhost; // replaces `ghost` if the character is an animation atlas
    std::string animateGhostImage;
    Ref<FlxSprite> cameraFollowPointer; // marks the point that a song's camera looks at
    Ref<FlxSpriteGroup> silhouettes;
    FlxPoint dadPosition{this}, bfPosition{this};
    Ref<FlxSprite> helpBg;
    Ref<FlxSpriteGroup> helpTexts;
    Ref<FlxText> cameraZoomText, frameAdvanceText;
    Ref<OutputLine> outputTxt;
    Ref<Bar> healthBar;
    Ref<HealthIcon> healthIcon;
    std::string _char;          // the character's name
    bool _goToPlayState = true; // the editor was opened from a song
    List<Value> anims{nullptr}; // the same list as `character->animationsArray`
    int curAnim = 0;            // index of the animation that the keys change
    Ref<FlxText> animsTxt;
    Ref<FlxTextFormat> selectedFormat = make<FlxTextFormat>(FlxColor::LIME);
    Ref<KelvoCamera> camEditor;
    Ref<FlxCamera> camHUD; // panels and texts
    Ref<KelvoUIBox> UI_box, UI_characterbox;
    bool unsavedProgress() const { return bool(work_); }
    double ghostAlpha = 0.6;
    List<double> copiedOffset{0, 0};
    List<double> undoOffsets{nullptr}; // the offset before the last paste or reset
    // Seconds for which keys have been held.
    double holdingArrowsTime = 0, holdingFrameTime = 0;
    Ref<FileDialogHandler> fileDialog;

    // The "Settings" tab.
    Ref<KelvoUICheckBox> check_player;
    Ref<KelvoUIDropDownMenu> charDropDown;
    List<std::string> characterList;
    // The "Animations" tab.
    Ref<KelvoUIDropDownMenu> animationDropDown;
    Ref<KelvoUIInputText> animationInputText, animationNameInputText, animationIndicesInputText;
    Ref<KelvoUINumericStepper> animationFramerate;
    Ref<KelvoUICheckBox> animationLoopCheckBox;
    // The "Character" tab.
    Ref<KelvoUIInputText> imageInputText, healthIconInputText, vocalsInputText;
    Ref<KelvoUINumericStepper> singDurationStepper, scaleStepper, positionXStepper, positionYStepper,
        positionCameraXStepper, positionCameraYStepper, healthColorStepperR, healthColorStepperG,
        healthColorStepperB;
    Ref<KelvoUICheckBox> flipXCheckBox, noAntialiasingCheckBox;

    void create() override;
    void update(double elapsed) override;
    void destroy() override;
    void UIEvent(const std::string& id, Ref<Object> sender);
    void showOutput(const std::string& message, bool isError = false);

    // The character and its file.
    static bool predictCharacterIsNotPlayer(const std::string& name);
    // Shows another character. With `reload`, reads the open file again and keeps the character on its side.
    void addCharacter(const std::string& name, bool reload = false);
    void loadTemplate();
    void reloadCharacterImage();
    void reloadCharacterDropDown();
    void reloadCharacterOptions();
    void updateCharacterPositions();
    void updateHealthBar();
    void updatePresence();
    // Marks the point that a song's camera looks at. With `snap`, also moves the editor's view there.
    void updatePointerPos(bool snap = true);
    void saveCharacter();

    // Animations.
    static Record newAnim(const std::string& anim, const std::string& name);
    void reloadAnimList();
    void reloadAnimationDropDown();
    void updateText();
    void addOrUpdateAnimation();
    void removeAnimation();
    void makeGhost();

private:
    void addScene();
    void addReadouts();
    void addHelpScreen();
    void makeUIMenu();
    void addGhostUI();
    void addSettingsUI();
    void addAnimationsUI();
    void addCharacterUI();

    std::string openFirstCharacter();
    void openFile(const std::string& path, const std::string& name, std::optional<bool> isPlayer = {});
    void openCharacter(const Ref<Character>& next);
    void replaceCharacter(const Ref<Character>& next);
    void onSaveComplete();

    void takeKeys(double elapsed);
    void moveOffset(double elapsed);
    void stepFrames(double elapsed);
    void showFrames();
    void leave();

    Record entryAt(std::ptrdiff_t index) const; // null if there is none
    void playAnimation(int index);
    // Whether the selected animation has frames. If its symbol name or tag is misspelt, it has none, and the
    // previous animation stays on the screen.
    bool hasFrames() const;
    void showAnimation(int index); // fills the fields of the "Animations" tab; -1 empties them
    void forgetAnimation(const std::string& name);
    void makeAtlasGhost(const Record& entry);

    UnsavedWork work_;
    // The image that is shown. `character->imageFile` may be another name, which was typed but not loaded.
    std::string loadedImage_;
    std::string knownTexts_; // `animationTexts()` after the last showAnimation(), "Add/Update" or "Remove"
    OpenedFile file_{"characters"};
    RightDrag drag_; // moves the picture
};
