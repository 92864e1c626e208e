#include "core/Heap.h"
#include "objects/Note.h"
#include "objects/NoteSplash.h"
#include "objects/StrumNote.h"
#include "openfl/utils/Assets.h"
#include "registerEngineClasses.h"
#include "registerGameClasses.h"

#include <benchmark/benchmark.h>

#include <filesystem>

namespace {
// Changes to the folder of the built game, because the benchmarks need its pictures.
void enterGame() {
    static const bool done = [] {
        const auto game = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "game";
        std::filesystem::current_path(game);
        useLargePages();
        registerEngineClasses();
        registerGameClasses();
        Assets::load();
        return true;
    }();
    (void)done;
}

void makeNotes(benchmark::State& state) {
    enterGame();
    for (auto _ : state) {
        std::vector<Ref<Note>> notes;
        Ref<Note> last;
        for (int i = 0; i < 100'000; ++i) {
            last = make<Note>(i * 10., i / 5 % 4, last, i % 5 != 0);
            last->set_noteType("");
            notes.push_back(last);
        }
        state.PauseTiming();
        for (const Ref<Note>& note : notes) note->destroy();
        notes.clear();
        last = nullptr;
        Object::sweep();
        state.ResumeTiming();
    }
}
BENCHMARK(makeNotes)->Name("100,000 notes, four of five in holds")->Unit(benchmark::kMillisecond);

void showSplash(benchmark::State& state) {
    enterGame();
    const auto receptor = make<StrumNote>(0., 0., 0, 1);
    const auto note = make<Note>(0., 0);
    for (auto _ : state) {
        const auto splash = make<NoteSplash>();
        splash->babyArrow = receptor;
        splash->spawnSplashNote(note);
        Object::sweep();
    }
}
BENCHMARK(showSplash)->Name("splash of a hit")->Unit(benchmark::kMicrosecond);
}
