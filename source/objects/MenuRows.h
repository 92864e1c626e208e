#pragma once

#include "core/core.h"

class FlxTypedGroup;

// Selects one of a menu's rows, texts of the class `Alphabet`: it glides to its place, with the others paler
// above and below. A number past either end goes on at the other. Returns the selected row.
int selectRow(const Ref<FlxTypedGroup>& rows, int row);
