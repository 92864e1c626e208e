#include "flixel/math/FlxRandom.h"

#include <algorithm>

const Class& FlxRandom::classTable() {
    static const Class& table =
        define<FlxRandom, Object>("flixel.math.FlxRandom")
            .constructor<>()
            .property("initialSeed", &FlxRandom::initialSeed, &FlxRandom::set_initialSeed,
                      &FlxRandom::initialSeed_)
            .method("int", &FlxRandom::Int, {0, std::numeric_limits<int>::max(), nullptr})
            .method("float", &FlxRandom::Float, {0, 1, nullptr})
            .method("bool", &FlxRandom::Bool, {50})
            .method(
                "getObject", +[](FlxRandom& self, const List<Value>& list) { return self.getObject(list); })
            .method(
                "shuffle", +[](FlxRandom& self, const Ref<ListBase>& list) { self.shuffle(*list); });
    return table;
}

FlxRandom::FlxRandom() { set_initialSeed(int(std::random_device()())); }

const Ref<FlxRandom>& FlxRandom::shared() {
    static const auto& shared = *new Ref<FlxRandom>(make<FlxRandom>());
    return shared;
}

void FlxRandom::set_initialSeed(int seed) {
    initialSeed_ = seed;
    generator_.seed(std::uint32_t(seed));
}

int FlxRandom::Int(int min, int max, const List<int>& excludes) {
    const int low = std::min(min, max), high = std::max(min, max);
    std::vector<int> skipped;
    if (excludes)
        std::ranges::copy_if(excludes, std::back_inserter(skipped),
                             [&](int number) { return number >= low && number <= high; });
    std::ranges::sort(skipped);
    skipped.erase(std::unique(skipped.begin(), skipped.end()), skipped.end());

    const std::int64_t last = std::int64_t(high) - std::int64_t(skipped.size());
    if (last < low) return min;
    std::int64_t drawn = std::uniform_int_distribution<std::int64_t>(low, last)(generator_);
    for (const int number : skipped) drawn += number <= drawn;
    return int(drawn);
}

double FlxRandom::Float(double min, double max, const List<double>& excludes) {
    for (int tries = 0; tries < 1000; ++tries) {
        // A fraction of 53 random bits is always less than 1, so `max` itself is never drawn.
        const double drawn = min + double(generator_() >> 11) * 0x1p-53 * (max - min);
        if (!excludes || !excludes.contains(drawn)) return drawn;
    }
    return min;
}

void FlxRandom::shuffle(ListBase& list) {
    for (int i = int(list.length()) - 1; i > 0; --i) {
        const int other = Int(0, i);
        const Value moved = list.valueAt(i);
        list.putValue(i, list.valueAt(other));
        list.putValue(other, moved);
    }
}
