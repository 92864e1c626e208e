#pragma once

#include "core/core.h"

#include <utility>

class FlxSprite;
class FlxSpriteGroup;
class FlxState;

// Lists an editor's keys over it, on the uppermost camera, but hidden: a dark veil and the lines.
std::pair<Ref<FlxSprite>, Ref<FlxSpriteGroup>> addHelp(FlxState& editor, const std::string& text);

// F1 shows and hides such a help; the way out of the editor only hides it. Tells whether one of them was
// used.
bool takeHelpKeys(FlxSprite& veil, FlxSprite& lines);
