// The editor of the notes' colours. Each direction has three, which take the place of red, green and blue in
// the art of its notes; notes of pixel art have a set of their own. What changes here counts at once.
#pragma once

#include "backend/MusicBeatSubstate.h"

class Alphabet;
class ControllerPointer;
class FlxSprite;
class FlxText;
class Note;
class RGBPalette;
class StrumNote;

class NotesColorSubState final : public MusicBeatSubstate {
public:
    static const Class& classTable();

    // Which colour is being edited.
    bool onPixel = false; // the set of pixel art
    int curSelectedNote = 0, curSelectedMode = 0;
    List<List<int>> dataArray{nullptr}; // the set itself, not a copy
    Ref<RGBPalette> getShader() const;
    int getShaderColor() const;
    void setShaderColor(int color);

    // To choose it: the parts of a note, and the directions.
    bool onModeColumn = true; // left and right go through the parts
    Ref<FlxTypedGroup> modeNotes, myNotes;
    Ref<FlxSprite> modeBG, notesBG;
    Ref<FlxSprite> skinNote; // leads to the other set
    Ref<Note> bigNote;
    Ref<FlxText> tipTxt;
    void spawnNotes();
    void updateNotes(bool instant = false);
    void changeSelectionMode(int change = 0);
    void changeSelectionNote(int change = 0);
    void updateTip();

    // To change it.
    Ref<FlxSprite> copyButton, pasteButton, colorPalette;
    Ref<FlxSprite> colorGradient, colorGradientSelector, colorWheel, colorWheelSelector;
    Ref<Alphabet> alphabetR, alphabetG, alphabetB, alphabetHex;
    Ref<Alphabet> makeColorAlphabet(double x = 0, double y = 0);
    // Shows the colour everywhere; the wheel may mark another one.
    void updateColors(std::optional<int> specific = {});
    int _storedColor = 0;        // the colour before a drag
    Ref<FlxSprite> holdingOnObj; // what is being dragged on

    // The hexadecimal digits, as they are typed.
    int hexTypeNum = -1; // the digit behind the caret; -1: nobody types
    Ref<FlxSprite> hexTypeLine;
    double hexTypeVisibleTimer = 0; // seconds since the caret has moved
    Map allowedTypeKeys;
    void centerHexTypeLine();

    Ref<ControllerPointer> controllerPointer;
    double pointerX() const;
    double pointerY() const;
    Ref<FlxPoint> pointerFlxPoint() const;
    bool pointerOverlaps(const Ref<FlxBasic>& target) const;

    void create() override;
    void update(double elapsed) override;
    void destroy() override;

private:
    void createControls();
    void createTips();
    void pointAtPalette();
    // True in the frame in which the player takes up a gamepad.
    bool chooseDevice();
    void switchSet();
    void navigate();
    void press();
    void pick(const Ref<FlxTypedGroup>& group, int& selected, bool isMode);
    void reset();
    // A finished change.
    void take(int color);

    void touchButtons(bool isMoved, bool isPressed);
    void copy();
    void paste();
    void pickFromPalette();
    void hold(const Ref<FlxSprite>& object);
    void drag(bool isMoved);
    void dragGradient();
    void dragWheel();

    bool isOnHexField() const;
    void startTyping();
    void typeHex(double elapsed);
    void setTyping(int digit);

    bool _lastControllerMode = false;
};
