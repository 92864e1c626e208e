// Counts the steps, beats and sections of the song, and calls hooks when new ones begin. Screens and
// substates derive from this class.
#pragma once

#include "flixel/FlxSubState.h"

class Controls;

template<class Screen> class BeatCounting : public Screen {
public:
    int curSection = 0;
    int stepsToDo = 0; // the step at which the section ends; below 1: not known yet
    int curStep = 0, curBeat = 0;
    double curDecStep = 0, curDecBeat = 0;
    Ref<Controls> controls() const;

    // Called at most once a frame. If several steps have passed since the last frame, it is called only for
    // the newest step.
    virtual void stepHit();
    virtual void beatHit() {}
    // When the song moves forward, this is called for each new section, even if several have passed since the
    // last frame.
    virtual void sectionHit() {}

    void updateCurStep();
    void updateBeat();
    void updateSection();
    // Counts the sections again from the start, after the song has jumped back.
    void rollbackSection();
    double getBeatsOnSection() const;

protected:
    // Call this in each frame. It reads the song's position and calls the hooks.
    void count();

private:
    // Increases `curSection` until it is the section that contains `curStep`. Calls `passed` for each section
    // on the way.
    template<class Passed> void passSections(Passed passed);
};

extern template class BeatCounting<FlxState>;
extern template class BeatCounting<FlxSubState>;

// Adds the members that screens and substates share to a class table.
template<class Me> ClassBuilder<Me> withCounting(ClassBuilder<Me> table) {
    table.field("curSection", &Me::curSection)
        .field("stepsToDo", &Me::stepsToDo)
        .field("curStep", &Me::curStep)
        .field("curBeat", &Me::curBeat)
        .field("curDecStep", &Me::curDecStep)
        .field("curDecBeat", &Me::curDecBeat)
        .property("controls", &Me::controls)
        .method("update", &Me::update)
        .method("stepHit", &Me::stepHit)
        .method("beatHit", &Me::beatHit)
        .method("sectionHit", &Me::sectionHit)
        .method("updateBeat", &Me::updateBeat)
        .method("updateCurStep", &Me::updateCurStep)
        .method("updateSection", &Me::updateSection)
        .method("rollbackSection", &Me::rollbackSection)
        .method("getBeatsOnSection", &Me::getBeatsOnSection);
    return table;
}
