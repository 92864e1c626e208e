#pragma once

#include "core/core.h"

#include <utility>

class FlxSprite;
class FlxSpriteGroup;
class FlxState;

// Adds help texts over an editor, which are hidden at first. A dark veil behind the texts keeps the mouse
// from everything below it. Returns the veil.
Ref<FlxSprite> addHelp(FlxState& editor, const Ref<FlxSprite>& texts);
// Does the same for a list of keys, with one key a line. Also returns the texts.
std::pair<Ref<FlxSprite>, Ref<FlxSpriteGroup>> addHelp(FlxState& editor, const std::string& text);

// Shows or hides the help. Hide it before you show a message, which would be hard to read between the lines
// of the help.
void showHelp(FlxSprite& veil, FlxSprite& texts, bool isShown);
// F1 opens and closes the help, and the key that leaves the editor closes it, too. Returns true if this
// frame's keys belong to the help and nothing else should use them.
bool takeHelpKeys(FlxSprite& veil, FlxSprite& texts);
