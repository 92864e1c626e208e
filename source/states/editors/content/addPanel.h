// Panels and whatever else stands over the scene that an editor shows.
#pragma once

#include "core/core.h"

class FlxCamera;
class FlxSprite;
class FlxState;
class KelvoUIBox;

// Gives an editor whose scene moves a second camera, for what doesn't move with it.
Ref<FlxCamera> addUpperCamera();

// Adds something that keeps its place on the screen, on the upper camera if there is one.
void addAbove(FlxState& editor, const Ref<FlxSprite>& part);

// Adds a panel with these tabs in the same way. PageBuilder fills its pages.
Ref<KelvoUIBox> addPanel(FlxState& editor, double x, double y, int width, int height,
                         const List<std::string>& tabs);
