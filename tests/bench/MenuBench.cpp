#include "CpuTime.h"
#include "WholeGame.h"

#include "backend/Song.h"
#include "backend/WeekData.h"
#include "core/Clock.h"
#include "flixel/FlxCamera.h"
#include "flixel/FlxG.h"
#include "flixel/system/frontEnds/CameraFrontEnd.h"
#include "kelvolua/TambloLua.h"
#include "openfl/system/System.h"
#include "options/OptionsState.h"
#include "states/FreeplayState.h"
#include "states/MainMenuState.h"
#include "states/PlayState.h"
#include "states/SorvelCreditsState.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <thread>

namespace {
// Measures the time for each frame, without the work of the graphics driver.
void scrollSongs(benchmark::State& state) {
    startGame();
    const auto screen = enter<FreeplayState>();
    const List<Value> songs;
    for (int i = 0; i < 500; ++i) {
        const std::string name = "Song Of The Sea Number " + std::to_string(i);
        songs.push(List<Value>{Value(name), Value("dad"), Value(List<int>{i % 256, 100, 100})});
    }
    screen->loadWeekSongs(make<WeekData>(Record{{"songs", songs}}, "many"));
    FlxG::game->frame(frameTime);
    int frame = 0;
    for (auto _ : state) {
        if (++frame % 6 == 0) screen->changeSelection(1);
        screen->tryUpdate(frameTime);
        for (const Ref<FlxCamera>& camera : FlxG::cameras->list) camera->beginDraw();
        screen->draw();
        Object::sweep();
    }
}
BENCHMARK(scrollSongs)->Name("frame of a list of 500 songs, scrolling")->Unit(benchmark::kMicrosecond);

// Plays frames in real time until isThere() is true.
template<class F> void playUntil(F isThere) {
    for (double last = Clock::now(); !isThere();) {
        std::this_thread::sleep_for(std::chrono::duration<double>(last + frameTime - Clock::now()));
        const double passed = Clock::now() - last;
        last += passed;
        FlxG::game->frame(passed);
    }
}

// Measures the longest frame while a screen opens, because the game doesn't react to keys during a frame.
template<class Screen> void wayInto(benchmark::State& state) {
    startGame();
    for (auto _ : state) {
        enter<SorvelCreditsState>(); // so that the measured screen has to load its pictures again
        const auto screen = make<Screen>();
        MusicBeatState::switchState(screen);
        double longest = 0, last = Clock::now();
        playUntil([&] {
            const double now = Clock::now();
            longest = std::max(longest, now - std::exchange(last, now));
            return FlxG::state == screen && !screen->subState();
        });
        state.SetIterationTime(longest);
    }
}
BENCHMARK(wayInto<MainMenuState>)
    ->Name("standstill on the way into the main menu")
    ->Iterations(5)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK(wayInto<OptionsState>)
    ->Name("standstill on the way into the options")
    ->Iterations(5)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

void startSong(benchmark::State& state) {
    startGame();
    for (auto _ : state) {
        state.PauseTiming();
        enter<MainMenuState>(); // so that the song has to load its files again
        const auto screen = enter<FreeplayState>();
        state.ResumeTiming();
        screen->startSong();
        playUntil([] { return PlayState::instance && PlayState::instance->startedCountdown; });
    }
}
BENCHMARK(startSong)
    ->Name("choosing a song to its countdown")
    ->Iterations(3)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

// Set GALLIUM_NOOP=1 in the environment to leave out the work of the graphics driver.
void playSong(benchmark::State& state) {
    startGame();
    Song::loadFromJson("low-tide-hello", "low-tide-hello");
    const auto screen = enter<PlayState>();
    screen->cpuControlled = true;
    for (int i = 0; i < 10; ++i)
        screen->scripts.luaArray.push(
            make<TambloLua>(std::string("function onUpdate() end function onUpdatePost() "
                                        "setProperty('iconP1.angle', getSongPosition()) end")));
    while (screen->startingSong) FlxG::game->frame(frameTime);

    const std::uint64_t calls = DrawList::calls;
    for (auto _ : state) {
        const double start = cpuTime();
        FlxG::game->frame(frameTime);
        state.SetIterationTime(cpuTime() - start);
    }
    state.counters["calls"] = double(DrawList::calls - calls) / double(state.iterations());
    state.counters["MB"] = System::totalMemory() / 1e6;
}
BENCHMARK(playSong)
    ->Name("frame of a song with ten scripts")
    ->Iterations(1200)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);
}
