#pragma once

#include "objects/HealthIcon.h"

class FlxTypedGroup;

// Selects a row of a menu and returns its index. The rows must be of the class `Alphabet`. They move so that
// the selected row is in the middle, and the others are dimmed. After the last row, the selection returns to
// the first, and the other way round.
int selectRow(const Ref<FlxTypedGroup>& rows, int row);

// Scrolls a long menu with icons, so that row `place` is in the middle. A fraction is a position between two
// rows. Rows outside the screen are hidden and not updated, because a long list has thousands of letters.
void scrollRows(const Ref<FlxTypedGroup>& rows, const List<Ref<HealthIcon>>& icons, double place);
