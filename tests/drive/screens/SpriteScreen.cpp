#include "SpriteScreen.h"

const Class& SpriteScreen::classTable() {
    static const Class& table = define<SpriteScreen, FlxState>("tests.SpriteScreen")
                                    .constructor<double, double>({0, 0})
                                    .field("sprite", &SpriteScreen::sprite);
    return table;
}

void SpriteScreen::init(double x, double y) {
    x_ = x;
    y_ = y;
}

void SpriteScreen::create() {
    sprite = make<FlxSprite>(x_, y_);
    sprite->makeGraphic(40, 40);
    sprite->velocity.set(120, 0);
    add(sprite);
}
