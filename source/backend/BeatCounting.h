// What screens and sub-screens have in common: they count the song's steps, beats and sections, and tell of
// each new one.
#pragma once

#include "flixel/FlxSubState.h"

class Controls;

template<class Screen> class BeatCounting : public Screen {
public:
    int curSection = 0;
    int stepsToDo = 0; // where the section ends; below 1: not known yet
    int curStep = 0, curBeat = 0;
    double curDecStep = 0, curDecBeat = 0;
    Ref<Controls> controls() const;

    // Once a frame at most, for the newest step.
    virtual void stepHit();
    virtual void beatHit() {}
    // For every section passed.
    virtual void sectionHit() {}

    void updateCurStep();
    void updateBeat();
    void updateSection();
    void rollbackSection();
    double getBeatsOnSection() const;

protected:
    // The frame's part: reads the song's clock and calls the hooks.
    void count();

private:
    // Goes on, section by section, until the present step lies in one.
    template<class Passed> void passSections(Passed passed);
};

extern template class BeatCounting<FlxState>;
extern template class BeatCounting<FlxSubState>;

// Adds what scripts find in both kinds of screens to the class table of one.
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
