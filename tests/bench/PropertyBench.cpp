#include "core/Path.h"
#include "core/core.h"
#include "flixel/math/FlxPoint.h"

#include <benchmark/benchmark.h>

namespace {
void byName(benchmark::State& state) {
    const Value point = make<FlxPoint>(1, 2);
    for (auto _ : state) {
        point.set("x", 5);
        benchmark::DoNotOptimize(point.get("x"));
    }
}
BENCHMARK(byName)->Name("property/write and read by name");

void byPath(benchmark::State& state) {
    const Record holder{{"point", make<FlxPoint>(1, 2)}};
    const Path path("point.x");
    for (auto _ : state) {
        path.set(holder, 5);
        benchmark::DoNotOptimize(path.get(holder));
    }
}
BENCHMARK(byPath)->Name("property/write and read by a kept path of two steps");
}
