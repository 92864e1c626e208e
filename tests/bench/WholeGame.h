// Starts the whole game, for benchmarks of its screens.
#pragma once

#include "CpuTime.h"

#include "ApplicationMain.h"
#include "backend/MusicBeatState.h"
#include "display/WindowDrawing.h"
#include "flixel/FlxG.h"
#include "flixel/FlxGame.h"
#include "flixel/addons/transition/FlxTransitionableState.h"
#include "sound/Mixer.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

inline constexpr double frameTime = 1 / 60.;

// Starts the game in a hidden window. It runs in a temporary folder, so that it doesn't write to the built
// game.
inline void startGame() {
    static const bool done = [] {
        const auto game = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "game";
        std::string own = std::filesystem::temp_directory_path() / "bench-XXXXXX";
        std::filesystem::current_path(mkdtemp(own.data()));
        for (const auto& entry : std::filesystem::directory_iterator(game))
            std::filesystem::create_symlink(entry, entry.path().filename());
        setenv("XDG_DATA_HOME", own.c_str(), 1);
        Mixer::open(Mixer::Output::None);
        ApplicationMain::create({.title = "bench", .hidden = true});
        FlxG::game->frame(frameTime);
        return true;
    }();
    (void)done;
}

template<class Screen, class... A> Ref<Screen> enter(const A&... arguments) {
    FlxTransitionableState::skipNextTransIn = FlxTransitionableState::skipNextTransOut = true;
    const auto screen = make<Screen>(arguments...);
    MusicBeatState::switchState(screen);
    for (int i = 0; i < 3; ++i) FlxG::game->frame(frameTime);
    return screen;
}

// Measures the CPU time of `work` in a screen, and counts the objects that remain. Callers turn off drawing
// with skipWindowDrawing(true); this function turns it on again.
template<class Screen>
void measure(benchmark::State& state, const Ref<Screen>& screen, void (*work)(Screen&)) {
    work(*screen);
    Object::sweep();
    const std::size_t objects = Object::count();
    for (auto _ : state) {
        const double start = cpuTime();
        work(*screen);
        state.SetIterationTime(cpuTime() - start);
        Object::sweep(); // as at the end of a frame; otherwise, old pictures would fill the memory
    }
    state.counters["new objects"] = double(Object::count()) - double(objects);
    skipWindowDrawing(false);
}
