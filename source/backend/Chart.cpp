#include "backend/Chart.h"

#include "backend/Conductor.h"

#include <cmath>

double ChartNote::length() const {
    const double length = at(2).isNumber() ? at(2).asNumber() : 0;
    return std::isnan(length) ? 0 : length;
}

double Section::beats() const {
    const Value beats = at("sectionBeats");
    const double length = beats.isNumber() ? beats.asNumber() : 4;
    return std::isfinite(length) && length >= 0 ? length : 4;
}

std::optional<double> Section::newTempo() const {
    const double tempo = at("changeBPM").toBool() ? at("bpm").toFloat() : 0;
    return Conductor::isTempo(tempo) ? std::optional(tempo) : std::nullopt;
}

double Chart::bpm() const {
    const double tempo = at("bpm").toFloat();
    return Conductor::isTempo(tempo) ? tempo : 100;
}
