#include "objects/MenuRows.h"

#include "flixel/FlxG.h"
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

void scrollRows(const Ref<FlxTypedGroup>& rows, const List<Ref<HealthIcon>>& icons, double place) {
    for (int i = 0; i < int(icons.size()); ++i) {
        const auto text = rows->at<Alphabet>(i);
        if (!text) continue;
        const double distance = i - place;
        const double y = distance * 1.3 * text->distancePerItem.y() + text->startPosition.y();
        const bool isInSight = rows->visible() && y > -200 && y < FlxG::height + 100;
        if (isInSight) text->set_y(y);
        if (isInSight && !text->centeredMenuItem)
            text->set_x(distance * text->distancePerItem.x() + text->startPosition.x());
        for (const Ref<FlxSprite>& part : {Ref<FlxSprite>(text), Ref<FlxSprite>(icons[i])}) {
            if (!part || part->visible() == isInSight) continue;
            part->set_visible(isInSight);
            part->set_active(isInSight);
        }
    }
}
