// A text in the bitmap font. As a menu item it glides to its row.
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
    bool bold = false; // from the next text on
    List<Ref<AlphaCharacter>> letters;
    int rows = 0;
    static double Y_PER_ROW;
    void clearLetters();
    void createLetters(const std::string& text);

    // Lines lie to the right of the text's position, around it, or to its left.
    Alignment alignment() const { return alignment_; }
    Alignment set_alignment(Alignment alignment);
    void setAlignmentFromString(const std::string& word);
    void updateAlignment();

    // These drop the alignment until it or the text is set again.
    double scaleX() const { return scaleX_; }
    double set_scaleX(double scale);
    double scaleY() const { return scaleY_; }
    double set_scaleY(double scale);
    void setScale(double x, std::optional<double> y = {});
    void narrowTo(double widest); // if it is wider
    void softReloadLetters(double ratioX = 1, std::optional<double> ratioY = {});

    bool isMenuItem = false;
    bool centeredMenuItem = false;
    int targetY = 0; // rows below the selected one
    bool changeX = true, changeY = true;
    FlxPoint distancePerItem{this, 20, 120};
    FlxPoint startPosition{this};
    void snapToPosition() { approach(0); }

    void update(double elapsed) override;
    void destroy() override;

private:
    // Leaves this part of the way to the row.
    void approach(double rest);
    // Letters that had no size are placed anew.
    void rescale(double x, double y);
    void layOut(const std::string& text);

    std::string text_;
    Alignment alignment_ = Alignment::Left;
    double scaleX_ = 1, scaleY_ = 1;
};
