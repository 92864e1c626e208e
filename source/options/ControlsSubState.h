// The options page "Controls". It lists the keys or gamepad buttons of each action, and the player can change
// them. The page itself uses fixed keys, so that it works with any bindings.
#pragma once

#include "backend/MusicBeatSubstate.h"

class Alphabet;
class AttachedSprite;
class FadingRows;
class FlxSprite;
class KeyPrompt;

class ControlsSubState final : public MusicBeatSubstate {
public:
    static const Class& classTable();
    ControlsSubState();
    static std::string defaultKey; // the label of the row that restores the defaults

    // The rows. Each is a list of four values: whether it is also shown for gamepads, its label, its action,
    // and its full name. Mods add rows for their own keys.
    List<List<Value>> options;
    List<int> curOptions;       // indices of the rows that can be selected
    int curSelected = 0;        // index into `curOptions`
    bool curAlt = false;        // whether the second column is selected
    bool onKeyboardMode = true; // true: keys, false: gamepad buttons
    double timeForMoving = 0.1; // seconds until the page reacts to keys

    Ref<FlxSprite> bg, controllerSpr;
    // In this order: the headers, the labels, two boxes beside each label, and the names of the keys in them.
    Ref<FadingRows> grpDisplay, grpOptions, grpBlacks, grpBinds;
    Ref<AttachedSprite> selectSpr; // highlights the selected box

    void create() override;
    void update(double elapsed) override;
    void destroy() override;
    void createTexts();
    void updateText(int move = 0);
    void updateAlt(bool doSwap = false);
    void swapMode();

    bool binding() const { return bool(prompt_); }
    void updateBind(int index);
    void closeBinding();

private:
    struct Row;
    Row selectable(int index) const;
    // The index of a row's first key in `grpBinds` and `grpBlacks`; -1 if the row has no keys.
    int firstKeyIndex(int index) const;
    const Map& bindings() const;
    List<int> codesOf(const std::string& action) const;
    Ref<Alphabet> addText(const Row& row, int line);
    void addKeys(const Ref<Alphabet>& label);
    void takeKeys();
    void resetKeys();
    void bindKey(double elapsed);

    int lastLine_ = 0;
    Ref<FadingRows> selection_; // holds `selectSpr`
    Ref<KeyPrompt> prompt_;
};
