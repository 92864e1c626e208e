// A point in a song at which the tempo changes.
#pragma once

#include "core/core.h"

class TempoChange final : public Object {
public:
    static const Class& classTable();
    void init(int stepTime = 0, double songTime = 0, double bpm = 100);

    std::string toString() const override;

    int stepTime = 0;
    double songTime = 0; // milliseconds
    double bpm = 100;
    double stepCrochet = 150; // milliseconds a step
};

// Scripts may pass a record instead of a TempoChange.
template<> struct Convert<Ref<TempoChange>> {
    static Value toValue(const Ref<TempoChange>& change) { return static_cast<const Object*>(change.get()); }
    static Ref<TempoChange> fromValue(const Value& value);
};
