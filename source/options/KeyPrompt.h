// Asks the player for a new key or button for an action. Holding ESCAPE or B cancels. Holding BACKSPACE or
// BACK removes the old key. Tapping one of these chooses it, like any other key or button. There is one
// exception: while the prompt waits for a key, tapping B cancels. The volume keys are off while the prompt is
// open, so that they can be chosen.
#pragma once

#include "flixel/group/FlxTypedGroup.h"

class Alphabet;
class FadingRows;
class FlxSprite;

class KeyPrompt final : public FlxTypedGroup {
public:
    static const Class& classTable();
    // `rows` are the rows of the page below. They fade out while the prompt is open.
    void init(const std::string& action, std::vector<Ref<FadingRows>> rows = {});

    enum class Answer { None, Cancel, Delete, Take };
    // Call this in each frame. `isForPads` says whether to wait for a gamepad button or for a key.
    Answer poll(double elapsed, bool isForPads);
    int code = -1; // the chosen key or button

    // Removes the prompt from the page and destroys it. Does nothing if there is none.
    static void close(Ref<KeyPrompt>& prompt, FlxTypedGroup& page);

    Ref<FlxSprite> bindingBlack;
    Ref<Alphabet> bindingText, bindingText2;
    double holdingEsc = 0; // seconds

    void destroy() override;

private:
    std::vector<Ref<FadingRows>> rows_;
};

// Shows the name of a key, or of a button as the player's gamepad labels it. Names that are wider than
// `widest` are narrowed.
void showKey(const Ref<Alphabet>& text, int code, bool isButton, double widest);
