#pragma once

#include "core/core.h"

#include <initializer_list>
#include <utility>

class FlxSprite;
class FlxSpriteGroup;
class FlxState;

// Lists an editor's keys over it, on the uppermost camera, but hidden: a dark veil and the lines.
std::pair<Ref<FlxSprite>, Ref<FlxSpriteGroup>> addHelp(FlxState& editor,
                                                       std::initializer_list<const char*> lines);

// F1 shows and hides such a help; the way out of the editor only hides it. Tells whether one of them was
// used.
bool takeHelpKeys(FlxSprite& veil, FlxSprite& lines);
