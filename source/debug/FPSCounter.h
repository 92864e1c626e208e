// The text in the corner of the window that shows the frames per second and the used memory.
#pragma once

#include "openfl/text/TextField.h"

class FPSCounter final : public TextField {
public:
    static const Class& classTable();
    void init(double x = 10, double y = 10, int color = 0);

    int currentFPS = 0;
    double memoryMegas() const; // in bytes, despite the name
    List<double> times;         // the times of the last second's frames, in milliseconds
    double deltaTimeout = 0;    // milliseconds since the last update of the text
    // The function that updates the text. Scripts may replace it; null restores the game's own function.
    Function<void()> updateText() const;
    void set_updateText(Function<void()> function) { updateText_ = function; }

    void enterFrame(int milliseconds) override;

private:
    void showFigures();
    Function<void()> updateText_;
};
