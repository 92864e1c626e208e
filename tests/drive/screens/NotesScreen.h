// Two rows of receptors with notes on their way to them. What comes too close is hit.
#pragma once

#include "flixel/FlxState.h"

class NotesScreen final : public FlxState {
public:
    static const Class& classTable();
    // `style` is that of the stage's interface.
    void init(const std::string& style = "normal") { style_ = style; }
    void create() override;
    void update(double elapsed) override;

    Ref<FlxTypedGroup> receptors, notes, splashes;
    static int drawCalls(); // since the program began

private:
    std::string style_;
};
