#pragma once

#include "core/core.h"

#include <utility>

class FlxSprite;
class FlxSpriteGroup;
class FlxState;

// Adds help texts over an editor, hidden at first, on a dark veil that keeps the pointer from everything
// below. Returns the veil.
Ref<FlxSprite> addHelp(FlxState& editor, const Ref<FlxSprite>& texts);
// Does the same for a list of keys, with one key a line. Also returns the texts.
std::pair<Ref<FlxSprite>, Ref<FlxSpriteGroup>> addHelp(FlxState& editor, const std::string& text);

// Messages hide the help, because nobody could read them between its lines.
void showHelp(FlxSprite& veil, FlxSprite& texts, bool isShown);
// F1 opens and closes the help, and the key that leaves the editor closes it, too. Returns true if this
// frame's keys belong to the help and nothing else should use them.
bool takeHelpKeys(FlxSprite& veil, FlxSprite& texts);
