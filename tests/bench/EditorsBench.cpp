/*
 * Measures the week editors with 300 songs and the splash editor with many animations. Each
 * benchmark starts the game, enters its screen and fills it outside the timed loop, so only the
 * repeated action counts. Frames go through showFrame() rather than the whole game loop.
 * Object::sweep() is part of the timed work, so the cost of cleaning up is included.
 */
#include "CpuTime.h"
#include "WholeGame.h"

#include "backend/WeekData.h"
#include "backend/ui/KelvoUIInputText.h"
#include "flixel/FlxCamera.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/system/frontEnds/CameraFrontEnd.h"
#include "objects/NoteSplash.h"
#include "states/editors/NoteSplashEditorState.h"
#include "states/editors/WeekEditorFreeplayState.h"
#include "states/editors/WeekEditorState.h"

#include <benchmark/benchmark.h>

namespace {
Record longWeek() {
    const Record week = WeekData::createWeekFile();
    const List<Value> songs;
    // The modulo keeps the first colour value between 0 and 255: song 256 starts again at 0.
    for (int i = 0; i < 300; ++i)
        songs.push(List<Value>{Value("Song Number " + std::to_string(i)), Value("dad"),
                               Value(List<int>{i % 256, 100, 100})});
    week.set("songs", songs);
    return week;
}

// Plays one frame of a screen, without the work of the graphics driver.
void showFrame(FlxState& screen) {
    screen.tryUpdate(frameTime);
    for (const Ref<FlxCamera>& camera : FlxG::cameras->list) camera->beginDraw();
    screen.draw();
    Object::sweep();
}

void scrollWeek(benchmark::State& state) {
    startGame();
    const auto screen = enter<WeekEditorFreeplayState>(longWeek());
    int frame = 0;
    for (auto _ : state) {
        // Selects the next song in every sixth frame, so the average covers frames with and
        // without a new selection.
        if (++frame % 6 == 0) screen->changeSelection(1);
        showFrame(*screen);
    }
}
BENCHMARK(scrollWeek)->Name("frame of a week of 300 songs, scrolling")->Unit(benchmark::kMicrosecond);

void openWeek(benchmark::State& state) {
    startGame();
    const auto screen = enter<WeekEditorFreeplayState>(longWeek());
    for (auto _ : state) {
        screen->reloadAllShit();
        Object::sweep();
    }
}
BENCHMARK(openWeek)->Name("showing a week of 300 songs")->Unit(benchmark::kMillisecond);

void typeSongs(benchmark::State& state) {
    startGame();
    const auto screen = enter<WeekEditorState>(longWeek());
    KelvoUIInputText::set_focusOn(screen->songsInputText);
    for (auto _ : state) {
        // Puts the caret back, so that each letter goes in at the same place.
        screen->songsInputText->set_caretIndex(7);
        screen->songsInputText->_typeLetter('x');
        Object::sweep();
    }
}
// The text grows by a letter in each iteration. The fixed number limits that to 100 letters and
// keeps runs comparable.
BENCHMARK(typeSongs)
    ->Name("a letter in the names of 300 songs")
    ->Iterations(100)
    ->Unit(benchmark::kMicrosecond);

void weekFrame(benchmark::State& state) {
    startGame();
    const auto screen = enter<WeekEditorState>(longWeek());
    for (auto _ : state) showFrame(*screen);
}
BENCHMARK(weekFrame)->Name("frame of the week editor")->Unit(benchmark::kMicrosecond);

void moveSplash(benchmark::State& state) {
    startGame();
    const auto screen = enter<NoteSplashEditorState>();
    for (int i = 0; i < 40; ++i)
        NoteSplash::addAnimationToConfig(screen->config, 1, "more" + std::to_string(i), "splash one",
                                         {24, 24}, {0., 0.}, {}, i % 8);
    // The key is held for 60 frames before the timing starts, so that the loop measures a movement
    // already under way. It is released at the end because the key states are shared with the
    // benchmarks that follow.
    FlxG::keys->states.press(FlxKey::LEFT);
    for (int i = 0; i < 60; ++i) FlxG::game->frame(frameTime);
    for (auto _ : state) showFrame(*screen);
    FlxG::keys->states.releaseAll();
}
BENCHMARK(moveSplash)->Name("frame of a splash that an arrow key moves")->Unit(benchmark::kMicrosecond);

void openSkin(benchmark::State& state) {
    startGame();
    const auto screen = enter<NoteSplashEditorState>();
    for (auto _ : state) {
        screen->reloadImage();
        Object::sweep();
    }
}
BENCHMARK(openSkin)->Name("reading a splash skin again")->Unit(benchmark::kMicrosecond);
}
