#pragma once

#include "core/core.h"

class FlxCamera;
class FlxState;
class KelvoUIBox;

// Puts a camera over the scene that an editor shows, for its panels and texts.
Ref<FlxCamera> addUpperCamera();

// Adds a panel with these tabs, which stands on the uppermost camera. PageBuilder fills its pages.
Ref<KelvoUIBox> addPanel(FlxState& editor, double x, double y, int width, int height,
                         const List<std::string>& tabs);
