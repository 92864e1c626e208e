// The help of the note splash editor, which lists its keys.
#pragma once

#include "backend/MusicBeatSubstate.h"

class NoteSplashEditorHelpSubState final : public MusicBeatSubstate {
public:
    static const Class& classTable();
    void create() override;
    void update(double elapsed) override;
};
