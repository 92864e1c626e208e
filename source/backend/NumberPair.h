// Two numbers from a file, such as a position.
#pragma once

#include "core/core.h"

#include <cmath>

struct NumberPair {
    double x = 0, y = 0;

    // Uses `missing` in place of each number that the list doesn't have.
    static NumberPair from(const Value& list, double missing = 0) {
        const auto part = [&](int index) {
            const Value number = list.isList() ? list.at(index) : Value();
            return number.isNumber() && std::isfinite(number.asNumber()) ? number.asNumber() : missing;
        };
        return {part(0), part(1)};
    }
    List<double> list() const { return {x, y}; }
};
