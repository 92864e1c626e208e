// The message in the middle of an editor: white, or red with the cancel sound for an error. It disappears
// after three seconds and fades during the last one.
#pragma once

#include "flixel/text/FlxText.h"

class OutputLine final : public FlxText {
public:
    static const Class& classTable();
    void init();
    void show(const std::string& message, bool isError = false);
    void update(double elapsed) override;
    void draw() override;

    double time = 0; // seconds left
};
