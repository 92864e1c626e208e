// Waits over a page for the key or button that an action is to get. Holding ESCAPE or B leaves all as it is,
// holding BACKSPACE or BACK takes the old one away; who only taps these gets them. The volume keys rest
// meanwhile, so that they can be chosen, too.
#pragma once

#include "flixel/group/FlxTypedGroup.h"

class Alphabet;
class FlxSprite;

class KeyPrompt final : public FlxTypedGroup {
public:
    static const Class& classTable();
    void init(const std::string& action);

    enum class Answer { None, Cancel, Delete, Take };
    // Listens for one frame, to the keyboard or to the gamepads.
    Answer ask(double elapsed, bool isForPads);
    int code = -1; // what was taken

    // How far the page is covered, 0 to 1.
    double cover() const;
    Ref<FlxSprite> bindingBlack;
    Ref<Alphabet> bindingText, bindingText2;
    double holdingEsc = 0; // seconds

    void destroy() override;
};

// Shows the name of a key, or of a button as the player's gamepad labels it, squeezed to this width.
void showKey(const Ref<Alphabet>& text, int code, bool isButton, double widest);
