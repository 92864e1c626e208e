// The song's clock: its tempo and position, and the way between time, steps and beats. All times are in
// milliseconds, whatever the names say; a beat has four steps.
#pragma once

#include "backend/TempoChange.h"

class Rating;

class Conductor {
public:
    static const Class& classTable();

    static bool isTempo(double bpm); // a finite one above 0
    static double bpm() { return bpm_; }
    // Keeps the old tempo when the new one is no tempo, and returns the one in force.
    static double set_bpm(double bpm);
    static double crochet;     // milliseconds a beat
    static double stepCrochet; // milliseconds a step
    static double songPosition, offset;
    static double safeZoneOffset; // half the width of the hit window

    // The current chart's changes of tempo, the earliest first. What comes before them has the tempo above.
    static List<Ref<TempoChange>> bpmChangeMap;
    static void mapBPMChanges(const Record& chart);
    static Ref<TempoChange> getBPMFromSeconds(double time);
    static Ref<TempoChange> getBPMFromStep(double step);

    static double calculateCrochet(double bpm) { return 60 / bpm * 1000; }
    static double getCrotchetAtTime(double time);
    static double getStep(double time);
    static double getStepRounded(double time);
    static double getBeat(double time) { return getStep(time) / 4; }
    static int getBeatRounded(double time);
    static double beatToSeconds(double beat);
    // A section's length; 4 where the chart doesn't say.
    static double getSectionBeats(const Record& chart, int section);

    // The first rating whose window the difference fits into, else the last; null without any.
    static Ref<Rating> judgeNote(const List<Ref<Rating>>& ratings, double difference = 0);

private:
    static double bpm_;
};
