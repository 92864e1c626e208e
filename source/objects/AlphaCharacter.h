// One letter of a text in the bitmap font, and the table of all letters.
#pragma once

#include "flixel/FlxSprite.h"

class Alphabet;

class AlphaCharacter final : public FlxSprite {
public:
    static const Class& classTable();
    // Letters of one text share their sheet: to look for it takes longer than all else.
    void init(double x = 0, double y = 0, const Ref<FlxFramesCollection>& sheet = nullptr);

    // By character in lower case: null, or a record with `anim`, `offsets` and `offsetsBold`.
    static Map allLetters;
    static void loadAlphabetData(const std::string& request = "alphabet");
    static bool isTypeAlphabet(const std::string& character);

    // The sheet; another one keeps the animation.
    const std::string& image() const { return image_; }
    std::string set_image(const std::string& name);
    // The text doesn't live longer for its letters.
    Ref<Alphabet> parent() const { return parent_.lock(); }
    void set_parent(const Ref<Alphabet>& parent) { parent_ = parent; }

    double alignOffset = 0; // the part of `offset` that aligns the line
    List<double> letterOffset{0, 0};
    int row = 0;
    double rowWidth = 0; // of the whole line, unscaled
    std::string character = "?";
    Value curLetter;

    // Without a character it keeps its picture. Scale and weight are those of the text.
    void setupAlphaCharacter(double x, double y, const std::optional<std::string>& character = {},
                             std::optional<bool> bold = {});
    // Drops the alignment.
    void updateHitbox() override;
    void updateLetterOffset();

private:
    // Whether the file holds any.
    static bool readLetters(const std::string& path);
    bool show(const std::string& animation);

    std::string image_;
    Weak<Alphabet> parent_;
};
