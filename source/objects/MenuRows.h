#pragma once

#include "objects/HealthIcon.h"

class FlxTypedGroup;

// Selects one of a menu's rows, texts of the class `Alphabet`: it glides to its place, with the others paler
// above and below. A number past either end goes on at the other. Returns the selected row.
int selectRow(const Ref<FlxTypedGroup>& rows, int row);

// Moves a long list, whose rows have an icon each, until row `place` is in the middle; a fraction lies
// between two rows. Only rows in sight are moved and drawn: the others have thousands of letters.
void scrollRows(const Ref<FlxTypedGroup>& rows, const List<Ref<HealthIcon>>& icons, double place);
