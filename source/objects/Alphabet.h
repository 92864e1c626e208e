// A text in the bitmap font. If `isMenuItem` is set, the text moves smoothly to its row.
#pragma once

#include "flixel/group/FlxSpriteGroup.h"
#include "objects/AlphaCharacter.h"

enum class Alignment { Left, Centered, Right };
template<> const Class& enumTable<Alignment>();

class Alphabet : public FlxSpriteGroup {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0, const std::optional<std::string>& text = "", bool bold = true);

    const std::string& text() const { return text_; }
    virtual std::string set_text(const std::string& text);
    bool bold = false; // changes apply when the next text is set
    List<Ref<AlphaCharacter>> letters;
    int rows = 0;
    static double Y_PER_ROW;
    void clearLetters();
    void createLetters(const std::string& text);

    // Whether each line begins at the text's position, is centred on it, or ends there.
    Alignment alignment() const { return alignment_; }
    Alignment set_alignment(Alignment alignment);
    void setAlignmentFromString(const std::string& word);
    void updateAlignment();

    // Scaling resets the alignment, until updateAlignment() is called or another text is set.
    double scaleX() const { return scaleX_; }
    double set_scaleX(double scale);
    double scaleY() const { return scaleY_; }
    double set_scaleY(double scale);
    void setScale(double x, std::optional<double> y = {});
    void narrowTo(double widest); // reduces `scaleX` if the text is wider than this
    // Multiplies the distances between letters by these ratios, and gives each letter the scale of the text.
    void softReloadLetters(double ratioX = 1, std::optional<double> ratioY = {});

    bool isMenuItem = false;
    bool centeredMenuItem = false;
    int targetY = 0; // distance from the selected row, in rows; negative above it
    bool changeX = true, changeY = true;
    FlxPoint distancePerItem{this, 20, 120};
    FlxPoint startPosition{this};
    void snapToPosition() { approach(0); }

    void update(double elapsed) override;
    void destroy() override;

private:
    // Moves a menu item towards its row. `rest` is the part of the distance that remains: 0 to 1.
    void approach(double rest);
    // Scales the existing letters. If their scale was 0, they are created again instead.
    void rescale(double x, double y);
    void layOut(const std::string& text);

    std::string text_;
    Alignment alignment_ = Alignment::Left;
    double scaleX_ = 1, scaleY_ = 1;
};
