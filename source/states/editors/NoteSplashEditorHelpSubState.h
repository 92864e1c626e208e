// The list of keys over the note splash editor.
#pragma once

#include "backend/MusicBeatSubstate.h"

class NoteSplashEditorHelpSubState final : public MusicBeatSubstate {
public:
    static const Class& classTable();
    void create() override;
    void update(double elapsed) override;
};
