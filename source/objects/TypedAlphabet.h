// A text in the bitmap font that appears letter by letter, with a sound.
#pragma once

#include "objects/Alphabet.h"

class TypedAlphabet final : public Alphabet {
public:
    static const Class& classTable();
    void init(double x, double y, const std::optional<std::string>& text = "", double delay = 0.05,
              bool bold = false);

    Function<void()> onFinish;
    bool finishedText = false;
    // Seconds between letters; 0: show the whole text immediately.
    double delay = 0.05;
    // A file in "sounds/"; empty: no sound.
    std::string sound = "dialogue";
    double volume = 1;

    std::string set_text(const std::string& text) override;
    // Shows the rest of the text immediately.
    void finishText();
    void resetDialogue();
    void showCharacterUpTo(int index);
    void update(double elapsed) override;
    void destroy() override;

private:
    void revealNext();
    void playSound() const;
    void finish();

    int lastShown_ = -1; // index in `letters`; -1: none
    double waited_ = 0;
};
