// The line in the middle of an editor that says what came of the last step: white, or red with the cancel
// sound. It stays for three seconds and fades in the last.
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
