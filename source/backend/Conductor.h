// The song's tempo and position, and conversions between time, steps and beats. All times are in
// milliseconds, even where a name says seconds. A beat has four steps.
#pragma once

#include "backend/TempoChange.h"

class Rating;

class Conductor {
public:
    static const Class& classTable();

    static bool isTempo(double bpm); // whether the tempo is finite and above 0
    static double bpm() { return bpm_; }
    // Ignores an invalid tempo. Returns the current tempo.
    static double set_bpm(double bpm);
    static double crochet;              // milliseconds a beat
    static double stepCrochet;          // milliseconds a step
    static double songPosition, offset; // `offset`, from the chart, is added to the position in the music
    static double safeZoneOffset;       // half the width of the hit window

    // The tempo changes of the current chart, the earliest first. Before the first one, bpm() applies.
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
    // Returns a section's length in beats, or 4 if the chart doesn't say.
    static double getSectionBeats(const Record& chart, int section);

    // Returns the first rating whose hit window contains `difference`, or else the last rating. Null if there
    // are no ratings.
    static Ref<Rating> judgeNote(const List<Ref<Rating>>& ratings, double difference = 0);

private:
    static double bpm_;
};
