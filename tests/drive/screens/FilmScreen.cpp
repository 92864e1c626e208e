#include "FilmScreen.h"

#include "flixel/FlxCamera.h"
#include "flixel/FlxG.h"

const Class& FilmScreen::classTable() {
    static const Class& table = define<FilmScreen, FlxState>("tests.FilmScreen")
                                    .constructor<std::string>()
                                    .field("sprite", &FilmScreen::sprite)
                                    .field("ends", &FilmScreen::ends);
    return table;
}

void FilmScreen::init(const std::string& film) { film_ = film; }

void FilmScreen::create() {
    sprite = make<FlxVideoSprite>();
    sprite->bitmap->onFormatSetup.add([sprite = sprite] {
        sprite->setGraphicSize(FlxG::width);
        sprite->updateHitbox();
        sprite->screenCenter();
    });
    sprite->bitmap->onEndReached.add([this] { ++ends; });
    add(sprite);
    sprite->load(film_);
    sprite->play();
}
