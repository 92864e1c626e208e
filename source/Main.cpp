#include "Main.h"

#include "backend/ClientPrefs.h"
#include "backend/Controls.h"
#include "backend/DiscordClient.h"
#include "backend/RunningGame.h"
#include "core/Log.h"
#include "debug/CrashReport.h"
#include "flixel/FlxG.h"
#include "flixel/FlxGame.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "flixel/util/FlxSave.h"
#include "lime/app/Application.h"
#include "openfl/Lib.h"
#include "openfl/events/UncaughtErrorEvent.h"
#include "sound/Mixer.h"
#include "states/TitleState.h"
#include "states/enterSong.h"

#include <cmath>
#include <cstdlib>

const Class& Main::classTable() {
    static const Class& table = define<Main, Sprite>("Main")
                                    .field("game", &Main::game)
                                    .method(
                                        "init", +[](Main& self, Ref<Event>) { self.setupGame(); })
                                    .method("setupGame", &Main::setupGame)
                                    .method("onCrash", &Main::onCrash)
                                    .statics("version", &RunningGame::version)
                                    .statics("fpsVar", &RunningGame::fpsVar)
                                    .staticMethod("main", &main)
                                    // Does nothing: filters are drawn again in each frame, without a cache.
                                    .staticMethod(
                                        "resetSpriteCache", +[](Ref<Sprite>) {});
    return table;
}

void Main::main() {
    const auto root = make<Main>();
    Lib::current->addChild(root);
    root->setupGame();
}

Main::Main()
    : game{{"width", 1280},
           {"height", 720},
           {"initialState", &TitleState::classTable()},
           {"zoom", -1.0},
           {"framerate", 60},
           {"skipSplash", true},
           {"startFullscreen", false}} {}

void Main::setupGame() {
    if (RunningGame::fpsVar) throw Error("The game runs already");
    const double width = FlxG::stage->stageWidth(), height = FlxG::stage->stageHeight();
    if (game["zoom"].toFloat() == -1) {
        const double zoom = std::min(width / game["width"].toFloat(), height / game["height"].toFloat());
        // Round up, but ignore floating-point errors, which would make the game a pixel too large.
        const auto fit = [zoom](double size) { return int(std::ceil(size / zoom - 1e-6)); };
        game.set("zoom", zoom);
        game.set("width", fit(width));
        game.set("height", fit(height));
    }
    Controls::instance = make<Controls>();
    ClientPrefs::loadDefaultKeys();

    const int framerate = game["framerate"].toInt();
    const auto screen = game["initialState"].to<const Class*>();
    addChild(make<FlxGame>(
        game["width"].toInt(), game["height"].toInt(),
        [screen] { return screen->create({}).to<Ref<FlxState>>(); }, framerate, framerate,
        game["skipSplash"].toBool(), game["startFullscreen"].toBool()));
    RunningGame::fpsVar = make<FPSCounter>(10, 3, 0xFFFFFF);
    addChild(RunningGame::fpsVar);
    RunningGame::fpsVar->visible = ClientPrefs::data->showFPS;
    ClientPrefs::onLoad.push_back([] {
        if (RunningGame::fpsVar) RunningGame::fpsVar->visible = ClientPrefs::data->showFPS;
        DiscordClient::check();
    });

    FlxG::mouse->useSystemCursor = true;
    FlxG::fixedTimestep = false;
    FlxG::game->focusLostFramerate = 60;
    FlxG::signals->postStateSwitch.add(&guardUnsavedEdits);
    FlxG::keys->preventDefaultKeys = {FlxKey::TAB};
    Lib::current->loaderInfo->uncaughtErrorEvents->addEventListener("uncaughtError",
                                                                    bound(this, &Main::onCrash));
    DiscordClient::prepare();
}

void Main::onCrash(Ref<Event> event) {
    // Runs a step of this function. If the step fails, only logs its error, so that the next steps still run.
    const auto attempt = [](auto step) {
        try {
            step();
        } catch (const std::exception& error) {
            traceError(error.what());
        }
    };
    std::string report;
    attempt([&] {
        const Ref<UncaughtErrorEvent> uncaught = event.as<UncaughtErrorEvent>();
        report = CrashReport::describe(uncaught->exception, uncaught->error.toText());
    });
    std::string path;
    attempt([&] { path = CrashReport::write(report); });
    traceLine(report);
    if (!path.empty()) traceLine("Crash dump saved in " + path);
    attempt([] { FlxSave::flushAll(); });
    // Leave full screen, because the game would cover the error message.
    attempt([] { FlxG::set_fullscreen(false); });
    attempt([] { FlxG::mouse->set_visible(true); });
    attempt([] { Mixer::setSuspended(true); });
    attempt([&] { Application::current->window->alert(report, "Error!"); });
    attempt([] { DiscordClient::shutdown()(); });
    std::_Exit(1);
}
