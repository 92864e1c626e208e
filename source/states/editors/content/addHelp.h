#pragma once

#include "core/core.h"

#include <utility>

class FlxSprite;
class FlxSpriteGroup;
class FlxState;

// Lists an editor's keys over it, a line each, hidden at first: a dark veil and the texts.
std::pair<Ref<FlxSprite>, Ref<FlxSpriteGroup>> addHelp(FlxState& editor, const std::string& text);

// F1 shows and hides it, and while it is open, the key that leaves the editor hides it. Tells whether this
// frame's keys are for the help, and for nothing behind it.
bool takeHelpKeys(FlxSprite& veil, FlxSprite& texts);
