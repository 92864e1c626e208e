#include "CpuTime.h"
#include "WholeGame.h"

#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUIButton.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "backend/ui/KelvoUIRadioGroup.h"
#include "backend/ui/KelvoUISlider.h"
#include "display/WindowDrawing.h"

#include <benchmark/benchmark.h>

namespace {
void showPanel(benchmark::State& state) {
    startGame();
    skipWindowDrawing(true);
    const auto box = make<KelvoUIBox>(0, 0, 1280, 720, List<std::string>{"Page"});
    const auto put = [page = box->getTab("Page")->menu](const Ref<FlxBasic>& widget) { page->add(widget); };
    for (int y = 10; y < 650; y += 40) {
        put(make<KelvoUIButton>(10, y, "Load Template"));
        put(make<KelvoUICheckBox>(120, y, "Allow Vocals"));
        put(make<KelvoUIInputText>(260, y, 100, "A title"));
        put(make<KelvoUINumericStepper>(400, y));
        put(make<KelvoUIRadioGroup>(500, y, List<std::string>{"dad", "gf"}, 10, 0, true, 40));
        put(make<KelvoUISlider>(700, y));
    }
    List<std::string> entries;
    for (int i = 0; i < 2000; ++i) entries.push("Entry number " + std::to_string(i));
    for (int y = 10; y < 160; y += 40) put(make<KelvoUIDropDownMenu>(1000, y, entries));
    enter<MusicBeatState>()->add(box);
    FlxG::game->frame(frameTime);
    const std::uint64_t calls = DrawList::calls;
    for (auto _ : state) {
        const double start = cpuTime();
        FlxG::game->frame(frameTime);
        state.SetIterationTime(cpuTime() - start);
    }
    skipWindowDrawing(false);
    state.counters["calls"] = double(DrawList::calls - calls) / double(state.iterations());
}
BENCHMARK(showPanel)->Name("frame of 100 widgets")->UseManualTime()->Unit(benchmark::kMicrosecond);
}
