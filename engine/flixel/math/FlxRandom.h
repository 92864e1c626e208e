// A random number generator. Two generators with the same seed return the same numbers.
#pragma once

#include "core/core.h"

#include <random>

class FlxRandom : public Object {
public:
    static const Class& classTable();
    FlxRandom();
    void init() {}
    void init(int seed) { set_initialSeed(seed); }

    // The generator that the game, its scripts and Math.random() use.
    static const Ref<FlxRandom>& shared();

    int initialSeed() const { return initialSeed_; }
    void set_initialSeed(int seed);

    // Returns a whole number from `min` to `max`, both included, that isn't in `excludes`. Returns `min` if
    // all numbers are excluded. `min` may be greater than `max`.
    int Int(int min = 0, int max = std::numeric_limits<int>::max(), const List<int>& excludes = nullptr);
    // Returns a number from `min` to `max`, but never `max` itself.
    double Float(double min = 0, double max = 1, const List<double>& excludes = nullptr);
    // True with a probability of `chance` percent.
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
