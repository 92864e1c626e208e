#include "backend/MusicBeatSubstate.h"

#include "backend/Controls.h"
#include "backend/MusicBeatState.h"

const Class& MusicBeatSubstate::classTable() {
    using Me = MusicBeatSubstate;
    static const Class& table = define<Me, FlxSubState>("backend.MusicBeatSubstate")
                                    .constructor<>()
                                    .field("curSection", &Me::curSection)
                                    .field("stepsToDo", &Me::stepsToDo)
                                    .field("lastBeat", &Me::lastBeat)
                                    .field("lastStep", &Me::lastStep)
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

void MusicBeatSubstate::update(double elapsed) {
    if (!persistentUpdate) MusicBeatState::timePassedOnState += elapsed;
    count();
    FlxSubState::update(elapsed);
}
