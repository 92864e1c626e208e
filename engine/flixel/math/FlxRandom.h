// Random numbers. Each generator goes its own way; equal seeds give equal numbers.
#pragma once

#include "core/core.h"

#include <random>

class FlxRandom : public Object {
public:
    static const Class& classTable();
    FlxRandom();
    void init() {}
    void init(int seed) { set_initialSeed(seed); }

    // The one that the game, its scripts and Math.random() draw from.
    static const Ref<FlxRandom>& shared();

    int initialSeed() const { return initialSeed_; }
    void set_initialSeed(int seed);

    // Both ends included, in either order. Excluded numbers are skipped; with all of them excluded it is
    // `min`.
    int Int(int min = 0, int max = std::numeric_limits<int>::max(), const List<int>& excludes = nullptr);
    // Without the upper end.
    double Float(double min = 0, double max = 1, const List<double>& excludes = nullptr);
    // True with a chance of so many in a hundred.
    bool Bool(double chance = 50) { return Float(0, 100) < chance; }

    template<class T> T getObject(const List<T>& list) {
        return list && !list.empty() ? list[Int(0, int(list.size()) - 1)] : T();
    }
    template<class T> void shuffle(const List<T>& list) { shuffle(*list.data()); }
    void shuffle(ListBase& list);

private:
    int initialSeed_ = 0;
    std::mt19937_64 generator_;
};
