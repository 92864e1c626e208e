#include "objects/MenuRows.h"

#include "flixel/group/FlxTypedGroup.h"
#include "flixel/math/FlxMath.h"
#include "objects/Alphabet.h"

int selectRow(const Ref<FlxTypedGroup>& rows, int row) {
    const int selected = FlxMath::wrap(row, 0, rows->length() - 1);
    int distance = -selected;
    rows->each<Alphabet>([&](Alphabet& text) {
        text.targetY = distance++;
        text.set_alpha(text.targetY == 0 ? 1 : 0.6);
    });
    return selected;
}
