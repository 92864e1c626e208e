#pragma once

#include "core/core.h"

#include <utility>

class FlxSprite;
class FlxSpriteGroup;
class FlxState;

// Lays texts over an editor, hidden at first, on a dark veil that keeps the pointer from everything below.
// Returns the veil.
Ref<FlxSprite> addHelp(FlxState& editor, const Ref<FlxSprite>& texts);
// The same for a list of keys, a line each. Returns the texts, too.
std::pair<Ref<FlxSprite>, Ref<FlxSpriteGroup>> addHelp(FlxState& editor, const std::string& text);

// Messages hide it, for nobody could read them between its lines.
void showHelp(FlxSprite& veil, FlxSprite& texts, bool isShown);
// F1 shows and hides it, and while it is open, the key that leaves the editor hides it. Tells whether this
// frame's keys are for the help, and for nothing behind it.
bool takeHelpKeys(FlxSprite& veil, FlxSprite& texts);
