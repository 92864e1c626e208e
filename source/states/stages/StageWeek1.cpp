/*
 * Builds the stage from a few pictures. They are added from back to front, so the order of the
 * calls decides what covers what. Scroll factors below 1 make a picture move less than the camera
 * and seem far away, and the curtains with 1.3 move more and seem close.
 */
#include "states/stages/StageWeek1.h"

#include "backend/ClientPrefs.h"
#include "objects/BGSprite.h"

const Class& StageWeek1::classTable() {
    static const Class& table = define<StageWeek1, BaseStage>("states.stages.StageWeek1").constructor<>();
    return table;
}

void StageWeek1::create() {
    const auto show = [&](const char* image, double x, double y, double scroll, double size) {
        const auto sprite = make<BGSprite>(image, x, y, scroll, scroll);
        // Scaling leaves the hitbox as it was, so it is updated afterwards to fit the new size.
        if (size != 1) {
            sprite->setGraphicSize(int(sprite->width() * size));
            sprite->updateHitbox();
        }
        add(sprite);
        return sprite;
    };
    show("stageback", -600, -200, 0.9, 1);
    show("stagefront", -650, 600, 0.9, 1.1);
    // Low quality keeps just the back and the front. The lights and curtains aren't even created.
    if (ClientPrefs::data->lowQuality) return;
    show("stage_light", -125, -100, 0.9, 1.1);
    show("stage_light", 1225, -100, 0.9, 1.1)->set_flipX(true);
    show("stagecurtains", -500, -300, 1.3, 0.9);
}
