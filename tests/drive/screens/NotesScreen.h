// The receptors of both players, and notes that scroll towards them. Each note is hit when it arrives.
#pragma once

#include "flixel/FlxState.h"

class NotesScreen final : public FlxState {
public:
    static const Class& classTable();
    // `style` is the style of the interface: "normal" or "pixel".
    void init(const std::string& style = "normal") { style_ = style; }
    void create() override;
    void update(double elapsed) override;

    Ref<FlxTypedGroup> receptors, notes, splashes;
    static int drawCalls(); // since the program began

private:
    std::string style_;
};
