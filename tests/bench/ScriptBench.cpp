#include "backend/ClientPrefs.h"
#include "backend/MusicBeatState.h"
#include "flixel/FlxG.h"
#include "flixel/FlxObject.h"
#include "kelvolua/TambloLua.h"

#include <benchmark/benchmark.h>

namespace {
// onUpdate() accesses 24 properties, about as many as a mod that moves all eight receptors in every frame.
const char* const code = R"(
function onBeatHit() end
function onUpdate()
    for i = 0, 7 do
        setProperty('boyfriend.x', 600 + 20 * math.sin(i))
        setProperty('boyfriend.y', getProperty('boyfriend.y') + 1)
    end
end
function read() for i = 1, 10000 do getProperty('boyfriend.x') end end
function write() for i = 1, 10000 do setProperty('boyfriend.x', i) end end
)";

Ref<TambloLua> script() {
    static const Ref<TambloLua> script = [] {
        ClientPrefs::start();
        FlxG::state = make<MusicBeatState>();
        MusicBeatState::getVariables().set("boyfriend", make<FlxObject>());
        return make<TambloLua>(std::string(code));
    }();
    return script;
}

void hook(benchmark::State& state, const char* name) {
    const Ref<TambloLua> called = script();
    const Value arguments[] = {0.016};
    for (auto _ : state) benchmark::DoNotOptimize(called->call(name, TambloLua::Arguments(arguments)));
}
BENCHMARK_CAPTURE(hook, missing, "onStepHit")->Name("script/missing hook");
BENCHMARK_CAPTURE(hook, empty, "onBeatHit")->Name("script/hook that returns at once");
BENCHMARK_CAPTURE(hook, busy, "onUpdate")->Name("script/onUpdate with 24 properties");

// Measures the time for each access to a property.
void property(benchmark::State& state, const char* name) {
    const Ref<TambloLua> called = script();
    while (state.KeepRunningBatch(10000)) called->call(name);
}
BENCHMARK_CAPTURE(property, read, "read")->Name("script/getProperty of a.b");
BENCHMARK_CAPTURE(property, write, "write")->Name("script/setProperty of a.b");
}
