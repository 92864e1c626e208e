#pragma once

#include "objects/HealthIcon.h"

class FlxTypedGroup;

// Selects a row of a menu, dims the others, and returns the selected index. The rows must be of the class
// `Alphabet`. Rows with `isMenuItem` move, so that the selected one is in the middle. `row` wraps around at
// both ends of the menu.
int selectRow(const Ref<FlxTypedGroup>& rows, int row);

// Scrolls a long menu with icons, so that row `place` is in the middle. `place` can also be between two rows,
// such as 2.5. Rows outside the screen are hidden and not updated, because a long list has thousands of
// letters, which would slow the game down.
void scrollRows(const Ref<FlxTypedGroup>& rows, const List<Ref<HealthIcon>>& icons, double place);
