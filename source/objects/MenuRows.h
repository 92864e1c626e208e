#pragma once

#include "objects/HealthIcon.h"

class FlxTypedGroup;

// Selects a row of a menu, whose rows are of the class `Alphabet`. The rows move so that the selected one is
// in the middle; the others are dimmed. At both ends, the selection wraps around. Returns the index of the
// selected row.
int selectRow(const Ref<FlxTypedGroup>& rows, int row);

// Scrolls a long menu with icons, so that row `place` is in the middle. A fraction is a position between two
// rows. Rows outside the screen are hidden and not updated, because a long list has thousands of letters.
void scrollRows(const Ref<FlxTypedGroup>& rows, const List<Ref<HealthIcon>>& icons, double place);
