#include "CpuTime.h"

#include "core/Heap.h"
#include "flixel/FlxG.h"
#include "flixel/FlxGame.h"
#include "flixel/FlxSprite.h"
#include "flixel/math/FlxRandom.h"
#include "lime/app/Application.h"
#include "openfl/Lib.h"

#include <benchmark/benchmark.h>

namespace {
// The last object of a screen. It records the time at which all other objects have been drawn, but the
// graphics driver hasn't begun.
struct Stopwatch final : FlxBasic {
    void draw() override { time = cpuTime(); }
    double time = 0;
};

void startGame() {
    if (FlxG::game) return;
    useLargePages();
    Application::open({.title = "bench", .hidden = true});
    Lib::current->addChild(make<FlxGame>(1280, 720, [] { return make<FlxState>(); }));
    FlxG::game->frame(0);
}

void drawSprites(benchmark::State& state) {
    startGame();
    const auto screen = make<FlxState>();
    FlxRandom& random = *FlxG::random;
    for (int i = 0; i < 10'000; ++i) {
        const auto sprite = make<FlxSprite>(random.Float(0, 1270), random.Float(0, 710));
        sprite->makeGraphic(8, 8, int(0xFFFF8033), false, "small");
        sprite->velocity.set(random.Float(-5, 5), random.Float(-5, 5));
        screen->add(sprite);
    }
    const auto stopwatch = make<Stopwatch>();
    screen->add(stopwatch);
    FlxG::game->switchState(screen);
    FlxG::game->frame(0);

    double own = 0;
    const std::uint64_t calls = DrawList::calls;
    for (auto _ : state) {
        const double start = cpuTime();
        FlxG::game->frame(1 / 60.);
        own += stopwatch->time - start;
        state.SetIterationTime(cpuTime() - start);
    }
    const auto frames = double(state.iterations());
    state.counters["ms_without_driver"] = own * 1000 / frames;
    state.counters["calls"] = double(DrawList::calls - calls) / frames;
}
BENCHMARK(drawSprites)->Name("frame/10,000 sprites")->UseManualTime()->Unit(benchmark::kMillisecond);
}
