#include "backend/Paths.h"
#include "core/Files.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

namespace {
// Searches for a file that no mod has, as is the case for most files.
void missMods(benchmark::State& state) {
    const auto home = std::filesystem::current_path();
    std::string folder = std::filesystem::temp_directory_path() / "mods-XXXXXX";
    std::filesystem::current_path(mkdtemp(folder.data()));
    for (int mod = 0; mod < 50; ++mod)
        for (const char* kind : {"images/characters", "sounds", "data"})
            for (int file = 0; file < 20; ++file) {
                const std::string place = "tweaks/mod" + std::to_string(mod) + "/" + kind;
                Files::createFolder(place);
                Files::write(place + "/file" + std::to_string(file) + ".png", "");
            }
    std::vector<std::string> keys;
    for (int i = 0; i < 100; ++i) keys.push_back("images/characters/other" + std::to_string(i) + ".png");
    std::size_t i = 0;
    for (auto _ : state) benchmark::DoNotOptimize(Paths::getPath(keys[i++ % keys.size()], "IMAGE"));
    std::filesystem::current_path(home);
    std::filesystem::remove_all(folder);
}
BENCHMARK(missMods)->Name("asset look-up that misses in 50 mods")->Unit(benchmark::kMicrosecond);
}
