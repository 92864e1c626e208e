// The options page "Note Colors". Each direction has three colours, which replace red, green and blue in the
// pictures of its notes. Pixel art has a separate set of colours. Changes apply immediately.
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

    // The colour that is being edited.
    bool onPixel = false;                         // whether the colours for pixel art are edited
    int curSelectedNote = 0, curSelectedMode = 0; // the direction, and the index of its colour
    List<List<int>> dataArray{nullptr};           // the colours in the settings themselves, not a copy
    Ref<RGBPalette> getShader() const;
    int getShaderColor() const;
    void setShaderColor(int color);

    // The rows in which the player selects a colour: the parts of a note, and the directions.
    bool onModeColumn = true; // true: the keys choose a part of the note; false: one of the four notes
    Ref<FlxTypedGroup> modeNotes, myNotes;
    Ref<FlxSprite> modeBG, notesBG;
    Ref<FlxSprite> skinNote; // a click switches between normal and pixel art
    Ref<Note> bigNote;
    Ref<FlxText> tipTxt;
    void spawnNotes();
    void updateNotes(bool instant = false);
    void changeSelectionMode(int change = 0);
    void changeSelectionNote(int change = 0);
    void updateTip();

    // The controls that change the selected colour.
    Ref<FlxSprite> copyButton, pasteButton, colorPalette;
    Ref<FlxSprite> colorGradient, colorGradientSelector, colorWheel, colorWheelSelector;
    Ref<Alphabet> alphabetR, alphabetG, alphabetB, alphabetHex;
    Ref<Alphabet> makeColorAlphabet(double x = 0, double y = 0);
    // Shows the colour in all controls. If `specific` is given, the marker on the wheel shows that colour
    // instead.
    void updateColors(std::optional<int> specific = {});
    int _storedColor = 0;        // the colour before a drag
    Ref<FlxSprite> holdingOnObj; // the control that is being dragged

    // The field for hexadecimal digits.
    int hexTypeNum = -1; // index of the digit that the next typed digit replaces; -1: not typing
    Ref<FlxSprite> hexTypeLine;
    double hexTypeVisibleTimer = 0; // seconds since the caret last moved; makes it blink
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
    void updateBigNotePalette();
    // Switches between mouse and gamepad. Returns true in the frame in which the player starts to use a
    // gamepad.
    bool detectDevice();
    void togglePixelArt();
    void navigate();
    void press();
    void pick(const Ref<FlxTypedGroup>& group, int& selected, bool isMode);
    void reset();
    // Sets the selected colour at the end of a change, and shows it in all controls.
    void applyColor(int color);

    void updateButtons(bool isMoved, bool isPressed);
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
