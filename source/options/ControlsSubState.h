// Lists what each key does, or each button of a gamepad, and lets the player choose others. Its own keys are
// fixed, so that nobody can lock himself out.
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
    static std::string defaultKey; // the label of the row that brings back the defaults

    // The rows: whether gamepads have it, too, label, action and full name. Mods add those of their own keys.
    List<List<Value>> options;
    List<int> curOptions;       // those that can be selected
    int curSelected = 0;        // among them
    bool curAlt = false;        // the second column
    bool onKeyboardMode = true; // else the buttons; at first those of what the player uses
    double timeForMoving = 0.1; // seconds until the first press counts

    Ref<FlxSprite> bg, controllerSpr;
    // Headers; labels; two boxes a label, and two names of keys.
    Ref<FadingRows> grpDisplay, grpOptions, grpBlacks, grpBinds;
    Ref<AttachedSprite> selectSpr; // lies over the selected box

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
    // The first of its two in `grpBinds` and `grpBlacks`, or -1.
    int keysOf(int index) const;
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
