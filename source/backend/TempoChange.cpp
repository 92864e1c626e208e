#include "backend/TempoChange.h"

#include "core/Numbers.h"

const Class& TempoChange::classTable() {
    static const Class& table = define<TempoChange, Object>("backend.TempoChange")
                                    .constructor<int, double, double>({0, 0, 100})
                                    .field("stepTime", &TempoChange::stepTime)
                                    .field("songTime", &TempoChange::songTime)
                                    .field("bpm", &TempoChange::bpm)
                                    .field("stepCrochet", &TempoChange::stepCrochet);
    return table;
}

void TempoChange::init(int stepTime, double songTime, double bpm) {
    this->stepTime = stepTime;
    this->songTime = songTime;
    this->bpm = bpm;
    stepCrochet = 60 / bpm * 1000 / 4;
}

std::string TempoChange::toString() const {
    return "{stepTime: " + std::to_string(stepTime) + ", songTime: " + numberText(songTime) +
           ", bpm: " + numberText(bpm) + ", stepCrochet: " + numberText(stepCrochet) + "}";
}

Ref<TempoChange> Convert<Ref<TempoChange>>::fromValue(const Value& value) {
    if (!value.isRecord()) return dynamic_cast<TempoChange*>(value.object());
    const Ref<TempoChange> change = make<TempoChange>();
    for (const char* name : {"stepTime", "songTime", "bpm", "stepCrochet"})
        Value(change).set(name, value.get(name));
    return change;
}
