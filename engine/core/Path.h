// A way to a member, such as "scale.x" or "a.list[2].b", taken apart once and followed as often as needed. A
// dot goes into an object, record or map, [n] into a list. Null on the way gives null and swallows a write.
#pragma once

#include "core/Class.h"

#include <string>
#include <string_view>
#include <vector>

class Path {
public:
    explicit Path(std::string_view text);

    Value get(const Value& root) const;
    void set(const Value& root, const Value& value) const;

    // For whoever stays with the same object: what holds the last member, and the way from there.
    Value holder(const Value& root) const;
    Path last() const;

private:
    // Remembers where it found the member, since it is mostly asked about the same class.
    struct Step {
        Value key; // a name, or an Int for [n]
        mutable const Class* type = nullptr;
        mutable const Class::Member* member = nullptr;

        bool finds(const Value& from) const;
        Value read(const Value& from) const;
        void write(const Value& to, const Value& value) const;
    };
    explicit Path(Step step) : steps_{std::move(step)} {}

    std::vector<Step> steps_;
};

// A number becomes 0 when something else is written in its place, such as a variable that isn't set. Tells
// what the author of the script has to hear then, and nothing otherwise.
std::string lostNumber(const std::string& name, const Value& written, const Value& now);
