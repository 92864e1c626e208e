#include "core/core.h"
#include "lua/LuaState.h"

#include <benchmark/benchmark.h>

namespace {
struct BenchState final : LuaState {
    Value callGame(std::string_view, Arguments arguments) override {
        return arguments.empty() ? Value() : arguments[0];
    }
};

void hook(benchmark::State& state, const char* name) {
    const Ref<BenchState> lua(new BenchState);
    lua->run("function onUpdate(elapsed) end", "=bench");
    const Value arguments[] = {0.016};
    for (auto _ : state) benchmark::DoNotOptimize(lua->call(name, arguments));
}
BENCHMARK_CAPTURE(hook, returning at once, "onUpdate");
BENCHMARK_CAPTURE(hook, missing, "onBeatHit");

// Measures the time for each call from Lua into the game.
void gameCall(benchmark::State& state, const char* arguments) {
    const Ref<BenchState> lua(new BenchState);
    lua->addFunction("f");
    constexpr int calls = 10000;
    lua->run("function many() for i = 1, 10000 do f(" + std::string(arguments) + ") end end", "=bench");
    while (state.KeepRunningBatch(calls)) lua->call("many");
}
BENCHMARK_CAPTURE(gameCall, three numbers, "i, 0.5, 7");
BENCHMARK_CAPTURE(gameCall, a text and a number, "'boyfriend.x', 7");
}
