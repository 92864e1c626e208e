#include "backend/Conductor.h"

#include "backend/Chart.h"
#include "backend/Rating.h"
#include "core/Log.h"

#include <algorithm>
#include <cmath>
#include <limits>

double Conductor::bpm_ = 100;
double Conductor::crochet = 600, Conductor::stepCrochet = 150;
double Conductor::songPosition = 0, Conductor::offset = 0, Conductor::safeZoneOffset = 0;
List<Ref<TempoChange>> Conductor::bpmChangeMap;

const Class& Conductor::classTable() {
    static const Class& table = define<Conductor>("backend.Conductor")
                                    .staticProperty("bpm", &bpm, &set_bpm, &bpm_)
                                    .statics("crochet", &crochet)
                                    .statics("stepCrochet", &stepCrochet)
                                    .statics("songPosition", &songPosition)
                                    .statics("offset", &offset)
                                    .statics("safeZoneOffset", &safeZoneOffset)
                                    .statics("bpmChangeMap", &bpmChangeMap)
                                    .staticMethod("set_bpm", &set_bpm)
                                    .staticMethod("mapBPMChanges", &mapBPMChanges)
                                    .staticMethod("getBPMFromSeconds", &getBPMFromSeconds)
                                    .staticMethod("getBPMFromStep", &getBPMFromStep)
                                    .staticMethod("calculateCrochet", &calculateCrochet)
                                    .staticMethod("getCrotchetAtTime", &getCrotchetAtTime)
                                    .staticMethod("getStep", &getStep)
                                    .staticMethod("getStepRounded", &getStepRounded)
                                    .staticMethod("getBeat", &getBeat)
                                    .staticMethod("getBeatRounded", &getBeatRounded)
                                    .staticMethod("beatToSeconds", &beatToSeconds)
                                    .staticMethod("getSectionBeats", &getSectionBeats)
                                    .staticMethod("judgeNote", &judgeNote, {0});
    return table;
}

namespace {
int toInt(double number) {
    constexpr double least = std::numeric_limits<int>::min(), most = std::numeric_limits<int>::max();
    return std::isnan(number) ? 0 : int(std::clamp(number, least, most));
}
}

bool Conductor::isTempo(double bpm) { return std::isfinite(bpm) && bpm > 0; }

double Conductor::set_bpm(double bpm) {
    if (!isTempo(bpm)) return bpm_;
    crochet = calculateCrochet(bpm);
    stepCrochet = crochet / 4;
    return bpm_ = bpm;
}

void Conductor::mapBPMChanges(const Record& chart) {
    bpmChangeMap = {};
    double tempo = Chart(chart).bpm();
    double steps = 0, time = 0;
    for (const Section section : Chart(chart).sections()) {
        const double next = section.newTempo().value_or(tempo);
        if (next != tempo) {
            tempo = next;
            bpmChangeMap.push(make<TempoChange>(toInt(steps), time, tempo));
        }
        const double length = std::floor(4 * section.beats() + 0.5);
        steps += length;
        time += calculateCrochet(tempo) / 4 * length;
    }
    trace("new BPM map BUDDY " + Value(bpmChangeMap).toText());
}

namespace {
// Returns the last tempo change at or before `place`, or the current tempo if there is none. `place` is
// either a time or a step. `at` returns the time or the step of a tempo change.
template<class At> Ref<TempoChange> tempoAt(double place, At at) {
    if (!Conductor::bpmChangeMap) Conductor::bpmChangeMap = {};
    TempoChange* last = nullptr;
    for (const Ref<TempoChange>& change : Conductor::bpmChangeMap)
        if (change && place >= at(*change)) last = change.get();
    if (last) return last;
    const Ref<TempoChange> current = make<TempoChange>(0, 0, Conductor::bpm());
    current->stepCrochet = Conductor::stepCrochet;
    return current;
}
}

Ref<TempoChange> Conductor::getBPMFromSeconds(double time) {
    return tempoAt(time, [](const TempoChange& change) { return change.songTime; });
}

Ref<TempoChange> Conductor::getBPMFromStep(double step) {
    return tempoAt(step, [](const TempoChange& change) { return double(change.stepTime); });
}

double Conductor::getCrotchetAtTime(double time) { return getBPMFromSeconds(time)->stepCrochet * 4; }

double Conductor::getStep(double time) {
    const Ref<TempoChange> tempo = getBPMFromSeconds(time);
    return tempo->stepTime + (time - tempo->songTime) / tempo->stepCrochet;
}

double Conductor::getStepRounded(double time) {
    const Ref<TempoChange> tempo = getBPMFromSeconds(time);
    // Despite the function's name, this rounds the milliseconds, not the step. Existing scripts expect it.
    return tempo->stepTime + std::floor(time - tempo->songTime) / tempo->stepCrochet;
}

int Conductor::getBeatRounded(double time) { return toInt(std::floor(getStepRounded(time) / 4)); }

double Conductor::beatToSeconds(double beat) {
    const double step = beat * 4;
    const Ref<TempoChange> tempo = getBPMFromStep(step);
    return tempo->songTime + (step - tempo->stepTime) / (tempo->bpm / 60) / 4 * 1000;
}

double Conductor::getSectionBeats(const Record& chart, int section) {
    return Chart(chart).sections()[section].beats();
}

Ref<Rating> Conductor::judgeNote(const List<Ref<Rating>>& ratings, double difference) {
    for (std::size_t i = 0; i + 1 < ratings.size(); ++i) {
        const Ref<Rating> rating = ratings[std::ptrdiff_t(i)];
        if (rating && !rating->hitWindow.isNull() && difference <= rating->hitWindow.toFloat()) return rating;
    }
    return ratings.back();
}
