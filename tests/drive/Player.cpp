#include "Player.h"

#include "core/Background.h"
#include "core/Clock.h"
#include "display/Image.h"
#include "flixel/FlxG.h"
#include "flixel/FlxGame.h"
#include "flixel/math/FlxRandom.h"
#include "lime/app/Application.h"
#include "openfl/Lib.h"
#include "registerEngineClasses.h"
#include "registerGameClasses.h"
#include "screens/FilmScreen.h"
#include "screens/SpriteScreen.h"
#include "screens/StageScreen.h"
#include "sound/Mixer.h"

#include <cmath>

Player::Player(int seed) {
    Clock::makeVirtual();
    Mixer::open(Mixer::Output::Virtual);
    FlxG::random->set_initialSeed(seed);
    registerEngineClasses();
    registerGameClasses();
    registerClasses<SpriteScreen, FilmScreen, StageScreen>();
    const Ref<Window> window = Application::open({.title = "drive", .hidden = true})->window;
    const Ref<FlxGame> game =
        make<FlxGame>(window->width(), window->height(), [] { return make<FlxState>(); });
    Lib::current->addChild(game);
    frame();
}

Player::~Player() { stopBackground(); }

void Player::frame() {
    Clock::advance(frameTime);
    waitForBackground();
    FlxG::game->frame(frameTime);
}

void Player::moveMouse(double x, double y) {
    const Matrix place = FlxG::game->placement();
    input.moveMouse(int(std::lround(x * place.a + place.tx)), int(std::lround(y * place.d + place.ty)));
}

void Player::saveShot(const std::string& file) const { savePng(FlxG::game->window()->read(), file); }
