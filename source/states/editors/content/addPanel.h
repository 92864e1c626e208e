// Panels and texts that stay in place over an editor's scene.
#pragma once

#include "core/core.h"

class FlxCamera;
class FlxSprite;
class FlxState;
class KelvoUIBox;

// Adds a second camera to an editor with a moving scene, for everything that doesn't move with the scene.
Ref<FlxCamera> addHudCamera();

// Adds a sprite that stays in place on the screen, on the HUD camera if there is one.
void addToHud(FlxState& editor, const Ref<FlxSprite>& part);

// Adds a panel with these tabs, which also stays in place on the screen. Use PageBuilder to fill the tabs.
Ref<KelvoUIBox> addPanel(FlxState& editor, double x, double y, int width, int height,
                         const List<std::string>& tabs);
