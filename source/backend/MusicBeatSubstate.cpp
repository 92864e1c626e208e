#include "backend/MusicBeatSubstate.h"

#include "backend/Controls.h"
#include "backend/MusicBeatState.h"
#include "backend/ui/WidgetFocus.h"

const Class& MusicBeatSubstate::classTable() {
    using Me = MusicBeatSubstate;
    static const Class& table = withCounting(define<Me, FlxSubState>("backend.MusicBeatSubstate"))
                                    .constructor<>()
                                    .field("lastBeat", &Me::lastBeat)
                                    .field("lastStep", &Me::lastStep);
    return table;
}

void MusicBeatSubstate::openSubState(Ref<FlxSubState> subState) {
    WidgetFocus::end();
    FlxSubState::openSubState(subState);
}

void MusicBeatSubstate::close() {
    WidgetFocus::end();
    Widget::ignoreDoubleClick();
    FlxSubState::close();
}

void MusicBeatSubstate::update(double elapsed) {
    if (!persistentUpdate) MusicBeatState::timePassedOnState += elapsed;
    count();
    FlxSubState::update(elapsed);
}
