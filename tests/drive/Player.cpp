#include "Player.h"

#include "ApplicationMain.h"
#include "core/Background.h"
#include "core/Clock.h"
#include "display/Image.h"
#include "flixel/FlxG.h"
#include "flixel/FlxGame.h"
#include "flixel/math/FlxRandom.h"
#include "screens/FilmScreen.h"
#include "screens/NotesScreen.h"
#include "screens/ObjectScreen.h"
#include "screens/SpriteScreen.h"
#include "screens/StageScreen.h"
#include "sound/Mixer.h"

#include <cmath>

Player::Player(int seed) {
    Clock::makeVirtual();
    Mixer::open(Mixer::Output::Virtual);
    FlxG::random->set_initialSeed(seed);
    ApplicationMain::create({.title = "drive", .hidden = true});
    registerClasses<SpriteScreen, NotesScreen, FilmScreen, StageScreen, ObjectScreen>();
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
