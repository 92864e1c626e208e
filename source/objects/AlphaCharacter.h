// A letter of a text in the bitmap font, and the table of all letters in that font.
#pragma once

#include "flixel/FlxSprite.h"

class Alphabet;

class AlphaCharacter final : public FlxSprite {
public:
    static const Class& classTable();
    // `sheet` is the sprite sheet of another letter in the same text. Sharing it is much faster than looking
    // it up for each letter.
    void init(double x = 0, double y = 0, const Ref<FlxFramesCollection>& sheet = nullptr);

    // The letters in the font, by lower-case character. Values are null or records of `anim`, `offsets` and
    // `offsetsBold`.
    static Map allLetters;
    // Fills `allLetters` from "images/" + request + ".json", or else from "images/alphabet.json".
    static void loadAlphabetData(const std::string& request = "alphabet");
    // Whether the character is a Latin letter up to U+00FF, with or without an accent.
    static bool isTypeAlphabet(const std::string& character);

    // The key of the sprite sheet. Setting another key keeps the current animation.
    const std::string& image() const { return image_; }
    std::string set_image(const std::string& name);
    // The text that contains this letter. A weak reference: letters don't keep their text alive.
    Ref<Alphabet> parent() const { return parent_.lock(); }
    void set_parent(const Ref<Alphabet>& parent) { parent_ = parent; }

    double alignOffset = 0; // the part of `offset` that comes from the alignment
    List<double> letterOffset{0, 0};
    int row = 0;
    double rowWidth = 0; // width of the whole row before scaling
    std::string character = "?";
    Value curLetter; // the entry in `allLetters` for `character`, or else for "?"

    // Places the letter and shows `character`. Null keeps the current picture. The letter takes its scale,
    // and the default for `bold`, from the text that contains it.
    void setupAlphaCharacter(double x, double y, const std::optional<std::string>& character = {},
                             std::optional<bool> bold = {});
    // Also resets this letter's shift for the text's alignment. Call Alphabet::updateAlignment() to apply it
    // again.
    void updateHitbox() override;
    void updateLetterOffset();

private:
    // Fills `allLetters` from a file. Returns false if the file defines no letters.
    static bool readLetters(const std::string& path);
    bool show(const std::string& animation);

    std::string image_;
    Weak<Alphabet> parent_;
};
