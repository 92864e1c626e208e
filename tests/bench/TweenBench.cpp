#include "flixel/FlxSprite.h"
#include "flixel/tweens/FlxTweenManager.h"

#include <benchmark/benchmark.h>

namespace {
void stepTweens(benchmark::State& state) {
    const auto manager = make<FlxTweenManager>();
    for (int i = 0; i < 1000; ++i)
        manager->tween(make<FlxSprite>(), {{"x", 100}, {"scale.x", 2}}, 1e9, {.ease = FlxEase::quadOut});
    for (auto _ : state) manager->update(1 / 60.);
    manager->destroy();
}
BENCHMARK(stepTweens)->Name("tween/a step of 1000 tweens of two fields")->Unit(benchmark::kMicrosecond);
}
