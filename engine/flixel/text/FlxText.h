// A sprite that shows text. Its setters update `width` and `height` immediately, not only when the text is
// drawn.
#pragma once

#include "flixel/FlxSprite.h"
#include "flixel/text/FlxTextBorderStyle.h"
#include "flixel/text/FlxTextFormatMarkerPair.h"
#include "openfl/text/TextField.h"

#include <limits>

class FlxText : public FlxSprite {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0, double fieldWidth = 0, std::optional<std::string> text = "",
              int size = 8, bool embeddedFont = true);

    const std::string& text() const { return textField->text(); }
    // Null looks like an empty text, but get_text() returns null again.
    virtual void set_text(std::optional<std::string> text);
    std::optional<std::string> get_text() const;

    int size() const { return textField->layout().size; }
    void set_size(int size);
    // The path of a font file or the name of a font family. Null means the built-in font.
    std::optional<std::string> font() const { return font_; }
    void set_font(std::optional<std::string> font);
    // Changes the colour of the letters, but not of the border.
    void set_color(int color) override;
    TextAlign alignment() const { return textField->layout().align; }
    void set_alignment(TextAlign alignment);
    bool bold() const { return textField->layout().bold; }
    void set_bold(bool bold);
    bool italic() const { return textField->layout().italic; }
    void set_italic(bool italic);
    bool underline() const { return textField->layout().underline; }
    void set_underline(bool underline);
    double letterSpacing() const { return textField->layout().letterSpacing; }
    void set_letterSpacing(double spacing);
    FlxText* setFormat(std::optional<std::string> font = {}, int size = 8, int color = -1,
                       std::optional<TextAlign> alignment = {}, std::optional<FlxTextBorderStyle> border = {},
                       int borderColor = 0, bool embeddedFont = true);

    // 0 or less: as wide as the text, without wrapping.
    double fieldWidth() const { return fieldWidth_; }
    void set_fieldWidth(double width);
    // 0 or less: as high as the text.
    double fieldHeight() const { return fieldHeight_; }
    void set_fieldHeight(double height);
    bool autoSize() const { return fieldWidth_ <= 0; }
    // Setting it to false keeps the current width.
    void set_autoSize(bool autoSize);
    bool wordWrap() const { return wordWrap_; }
    void set_wordWrap(bool wraps);

    // The hit box doesn't include the border. The alpha of `borderColor` is the border's opacity.
    FlxTextBorderStyle borderStyle() const { return borderStyle_; }
    void set_borderStyle(FlxTextBorderStyle style);
    int borderColor() const { return borderColor_; }
    void set_borderColor(int color);
    double borderSize() const { return borderSize_; }
    void set_borderSize(double size);
    double borderQuality = 1; // for Outline: rings of 8 copies of the text per pixel of `borderSize`
    FlxPoint shadowOffset{this, 1, 1};
    FlxText* setBorderStyle(FlxTextBorderStyle style, int color = 0, double size = 1, double quality = 1);

    // Formats the letters from `start` up to, but not including, `end`. -1 means the start or the end of the
    // text. Where formats overlap, the later one wins.
    FlxText* addFormat(Ref<FlxTextFormat> format, int start = -1, int end = -1);
    FlxText* removeFormat(Ref<FlxTextFormat> format, int start = -1, int end = -1);
    FlxText* clearFormats();
    // Removes the markers from the text and shows the rest. A part between two equal markers gets their
    // format.
    FlxText* applyMarkup(std::string text, List<Ref<FlxTextFormatMarkerPair>> rules);

    // Updates the size after a direct change of `textField`. draw() does this, too, so call it only if you
    // need the size earlier.
    void drawFrame(bool force = false);
    Ref<TextField> textField = make<TextField>();

    void draw() override;
    void destroy() override;

protected:
    void drawOn(FlxCamera& camera) override;
    void partChanged(const Object& part) override;

private:
    struct Range {
        Ref<FlxTextFormat> format;
        int start, end;
    };
    static constexpr int textEnd = std::numeric_limits<int>::max();
    template<class F> void change(F&& changes);
    void changeFormats();
    // Adapts size and hit box to the text, but keeps `scale`.
    void updateSize();
    void updateBorder();
    // The area that the text may cover, in pixels of the frame.
    TextLayout::Area area() const;
    // Returns the number of window pixels per pixel of the frame, rounded so that few sizes of letter
    // pictures are needed. If the text has exactly this size and is neither rotated nor antialiased, also
    // changes the matrix so that the text starts on whole window pixels.
    float snapToPixels(const FlxCamera& camera, Matrix& matrix) const;

    std::optional<std::string> font_;
    bool isNull_ = false, wordWrap_ = true;
    double fieldWidth_ = 0, fieldHeight_ = 0;
    FlxTextBorderStyle borderStyle_ = FlxTextBorderStyle::None;
    int borderColor_ = 0;
    double borderSize_ = 1;
    TextLayout::Border border_;
    std::vector<Range> formats_;
    unsigned shownVersion_ = 0;
    // The whole text as a single picture. It is needed for shaders, and for transparent texts with a border:
    // otherwise the border would shine through the letters.
    Ref<Texture> picture_;
    float pictureDensity_ = 1;
};
