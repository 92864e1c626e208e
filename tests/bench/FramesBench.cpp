#include "flixel/graphics/frames/FlxAtlasFrames.h"

#include <benchmark/benchmark.h>

namespace {
void readSheet(benchmark::State& state) {
    const auto graphic = make<FlxGraphic>(make<BitmapData>(4096, 4096), "sheet");
    std::string xml = "<TextureAtlas>\n";
    for (int i = 0; i < 2000; ++i)
        xml +=
            "<SubTexture name=\"singing LEFT " + std::to_string(10000 + i) +
            "\" x=\"4\" y=\"4\" width=\"150\" height=\"148\" frameX=\"-3\" frameY=\"-5\" frameWidth=\"157\" "
            "frameHeight=\"157\"/>\n";
    xml += "</TextureAtlas>";
    for (auto _ : state) {
        FlxAtlasFrames::fromSparrow(graphic, xml);
        Object::sweep();
    }
}
BENCHMARK(readSheet)->Name("sprite sheet of 2000 frames")->Unit(benchmark::kMillisecond);
}
