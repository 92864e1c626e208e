// Waits over a page for the key or button that an action is to get. Holding ESCAPE or B leaves all as it is,
// holding BACKSPACE or BACK takes the old one away; who only taps these gets them. Where a key is wanted, a
// tap of B leaves, too. The volume keys rest meanwhile, so that they can be chosen.
#pragma once

#include "flixel/group/FlxTypedGroup.h"

class Alphabet;
class FadingRows;
class FlxSprite;

class KeyPrompt final : public FlxTypedGroup {
public:
    static const Class& classTable();
    // The rows of the page give way to its texts.
    void init(const std::string& action, std::vector<Ref<FadingRows>> rows = {});

    enum class Answer { None, Cancel, Delete, Take };
    // Listens for one frame, to the keyboard or to the gamepads.
    Answer ask(double elapsed, bool isForPads);
    int code = -1; // what was taken

    // Off the page again, where there is one.
    static void close(Ref<KeyPrompt>& prompt, FlxTypedGroup& page);

    Ref<FlxSprite> bindingBlack;
    Ref<Alphabet> bindingText, bindingText2;
    double holdingEsc = 0; // seconds

    void destroy() override;

private:
    std::vector<Ref<FadingRows>> rows_;
};

// Shows the name of a key, or of a button as the player's gamepad labels it, squeezed to this width.
void showKey(const Ref<Alphabet>& text, int code, bool isButton, double widest);
