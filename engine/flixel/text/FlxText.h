// A sprite that shows text. All measures are right in the statement after a change.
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
    // Null looks empty, and scripts read it back.
    virtual void set_text(std::optional<std::string> text);
    std::optional<std::string> get_text() const;

    int size() const { return textField->layout().size; }
    void set_size(int size);
    // The path of a file or the name of a family; null: the built-in font.
    std::optional<std::string> font() const { return font_; }
    void set_font(std::optional<std::string> font);
    // Of the letters, not of the border.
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

    // ≤ 0: as wide as the text, no wrapping.
    double fieldWidth() const { return fieldWidth_; }
    void set_fieldWidth(double width);
    // 0: as high as the text.
    double fieldHeight() const { return fieldHeight_; }
    void set_fieldHeight(double height);
    bool autoSize() const { return fieldWidth_ <= 0; }
    // False keeps the present width.
    void set_autoSize(bool autoSize);
    bool wordWrap() const { return wordWrap_; }
    void set_wordWrap(bool wraps);

    // The border lies outside the hit box; its colour's alpha counts.
    FlxTextBorderStyle borderStyle() const { return borderStyle_; }
    void set_borderStyle(FlxTextBorderStyle style);
    int borderColor() const { return borderColor_; }
    void set_borderColor(int color);
    double borderSize() const { return borderSize_; }
    void set_borderSize(double size);
    double borderQuality = 1;
    FlxPoint shadowOffset{this, 1, 1};
    FlxText* setBorderStyle(FlxTextBorderStyle style, int color = 0, double size = 1, double quality = 1);

    // From start up to, not including, end; -1: the text's ends. Later ones win.
    FlxText* addFormat(Ref<FlxTextFormat> format, int start = -1, int end = -1);
    FlxText* removeFormat(Ref<FlxTextFormat> format, int start = -1, int end = -1);
    FlxText* clearFormats();
    // What stands between two markers gets their format; the markers go.
    FlxText* applyMarkup(std::string text, List<Ref<FlxTextFormatMarkerPair>> rules);

    // Lays out at once.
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
    // Size and hit box follow the text; `scale` stays.
    void takeSize();
    void updateBorder();
    // What may show, in pixels of the frame.
    TextLayout::Area area() const;
    // Pixels of the window for one of the frame, roughly while it is zoomed. Moves what stands upright and
    // unzoomed onto whole pixels.
    float meetPixels(const FlxCamera& camera, Matrix& matrix) const;

    std::optional<std::string> font_;
    bool isNull_ = false, wordWrap_ = true;
    double fieldWidth_ = 0, fieldHeight_ = 0;
    FlxTextBorderStyle borderStyle_ = FlxTextBorderStyle::None;
    int borderColor_ = 0;
    double borderSize_ = 1;
    TextLayout::Border border_;
    std::vector<Range> formats_;
    unsigned shownVersion_ = 0;
    // The whole text as one picture, for shaders and for borders that shine through.
    Ref<Texture> picture_;
    float pictureDensity_ = 1;
};
