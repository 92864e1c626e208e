// The line in the window's corner that tells how many frames a second the game makes, and its memory.
#pragma once

#include "openfl/text/TextField.h"

class FPSCounter final : public TextField {
public:
    static const Class& classTable();
    void init(double x = 10, double y = 10, int color = 0);

    int currentFPS = 0;
    double memoryMegas() const; // in bytes, whatever the name says
    List<double> times;         // when the frames of the last second came, in milliseconds
    double deltaTimeout = 0;    // milliseconds since the text was made
    // Makes the text. Scripts may put another function there; null brings back ours.
    Function<void()> updateText() const;
    void set_updateText(Function<void()> function) { updateText_ = function; }

    void enterFrame(int milliseconds) override;

private:
    void showFigures();
    Function<void()> updateText_;
};
