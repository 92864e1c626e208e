// A text on the display list. Its size is fixed or follows the text. FlxText, the text of the game's world,
// uses a TextField for its layout.
#pragma once

#include "display/TextLayout.h"
#include "flixel/math/FlxRect.h"
#include "openfl/display/DisplayObject.h"

class TextFormat;

class TextField : public DisplayObject {
public:
    static const Class& classTable();

    const std::string& text() const { return text_; }
    void set_text(const std::string& text);
    void appendText(const std::string& text) { set_text(text_ + text); }
    Ref<TextFormat> defaultTextFormat() const;
    void set_defaultTextFormat(Ref<TextFormat> format);
    int textColor() const { return textColor_; }
    void set_textColor(int color) { textColor_ = color; }

    double width() const override;
    void set_width(double width) override;
    double height() const override;
    void set_height(double height) override { height_ = height; }
    // "none" for a fixed size. With any other value, the size follows the text, or only the height if lines
    // wrap.
    const std::string& autoSize() const { return autoSize_; }
    void set_autoSize(const std::string& autoSize);
    bool wordWrap() const { return layout_.wraps; }
    void set_wordWrap(bool wraps);
    // Sets the width and wrapping with a single new layout. Width 0: as wide as the text.
    void setWidthAndWrapping(double width, bool wraps);

    double textWidth() const { return layout_.textWidth(); }
    double textHeight() const { return layout_.textHeight(); }
    int numLines() const { return int(layout_.lines().size()); }

    // Indexes count code points, not bytes.
    Ref<FlxRect> getCharBoundaries(int index) const;   // null outside the text
    int getCharIndexAtPoint(double x, double y) const; // -1 where there is none
    // Scrolls a field with a single line until the caret, which is at the end of the selection, is visible.
    void setSelection(int begin, int end);
    double scrollH() const { return scrollH_; }
    void set_scrollH(double scroll);

    bool selectable = true, multiline = false, mouseEnabled = true, embedFonts = false;
    bool background = false;
    int backgroundColor = 0xFFFFFF;

    void render(Canvas& canvas, const Matrix& place, float alpha) override;

    const TextLayout& layout() const { return layout_; }
    // Lets `changes` modify the settings of the layout, then lays the text out again.
    template<class F> void change(F&& changes) {
        changes(layout_);
        arrange();
    }
    // This number changes with every new layout and scroll position. FlxText uses it to notice direct
    // changes.
    unsigned version() const { return version_; }

private:
    void arrange();

    TextLayout layout_;
    std::string text_, font_, autoSize_ = "none";
    double width_ = 100, height_ = 100, scrollH_ = 0;
    int textColor_ = 0;
    unsigned version_ = 0;
};
