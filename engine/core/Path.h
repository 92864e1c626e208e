// A path to a member, such as "scale.x" or "a.list[2].b", parsed once and used as often as needed. A dot
// leads into an object, record or map, [n] into a list. If a value on the way is null, reading a name from it
// gives null and writing does nothing, but [n] throws.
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

    // For repeated access to the same member. For the path "scale.x", holder() returns the object `scale`,
    // and last() returns the path "x".
    Value holder(const Value& root) const;
    Path last() const;

private:
    // A name or [n]. Caches the member that it found, because the next object is usually of the same class.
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

// Checks what a script has written to the member `name`. If the member is a number but `written` isn't, such
// as an unset variable, the member has become 0, and this returns a warning for the script's author.
// Otherwise returns "". `now` is the member's value after the write.
std::string lostNumberWarning(const std::string& name, const Value& written, const Value& now);
