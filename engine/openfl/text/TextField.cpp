#include "openfl/text/TextField.h"

#include "core/Unicode.h"
#include "openfl/text/TextFormat.h"

#include <algorithm>
#include <cmath>

const Class& TextField::classTable() {
    using Me = TextField;
    static const Class& table =
        define<Me, DisplayObject>("openfl.text.TextField")
            .constructor<>()
            .property("text", &Me::text, &Me::set_text, &Me::text_)
            .method("appendText", &Me::appendText)
            .property("defaultTextFormat", &Me::defaultTextFormat, &Me::set_defaultTextFormat)
            .property("textColor", &Me::textColor, &Me::set_textColor, &Me::textColor_)
            .property("width", &Me::width, &Me::set_width, &Me::width_)
            .property("height", &Me::height, &Me::set_height, &Me::height_)
            .property("autoSize", &Me::autoSize, &Me::set_autoSize, &Me::autoSize_)
            .property("wordWrap", &Me::wordWrap, &Me::set_wordWrap)
            .property("textWidth", &Me::textWidth)
            .property("textHeight", &Me::textHeight)
            .property("numLines", &Me::numLines)
            .method("getCharBoundaries", &Me::getCharBoundaries)
            .method("getCharIndexAtPoint", &Me::getCharIndexAtPoint)
            .method("setSelection", &Me::setSelection)
            .property("scrollH", &Me::scrollH, &Me::set_scrollH, &Me::scrollH_)
            .field("selectable", &Me::selectable)
            .field("multiline", &Me::multiline)
            .field("mouseEnabled", &Me::mouseEnabled)
            .field("embedFonts", &Me::embedFonts)
            .field("background", &Me::background)
            .field("backgroundColor", &Me::backgroundColor);
    return table;
}

void TextField::set_text(const std::string& text) {
    if (text == text_) return;
    text_ = text;
    arrange();
}

Ref<TextFormat> TextField::defaultTextFormat() const {
    auto format = make<TextFormat>(font_, layout_.size, textColor_);
    format->bold = layout_.bold;
    format->italic = layout_.italic;
    format->underline = layout_.underline;
    format->align = layout_.align;
    format->letterSpacing = layout_.letterSpacing;
    return format;
}

void TextField::set_defaultTextFormat(Ref<TextFormat> format) {
    if (format->font) {
        font_ = *format->font;
        layout_.font = Font::get(font_);
    }
    if (format->color) textColor_ = *format->color;
    layout_.size = format->size.value_or(layout_.size);
    layout_.bold = format->bold.value_or(layout_.bold);
    layout_.italic = format->italic.value_or(layout_.italic);
    layout_.underline = format->underline.value_or(layout_.underline);
    layout_.align = format->align.value_or(layout_.align);
    layout_.letterSpacing = format->letterSpacing.value_or(layout_.letterSpacing);
    arrange();
}

double TextField::width() const {
    return layout_.fieldWidth > 0 ? layout_.fieldWidth : layout_.neededWidth();
}

void TextField::set_width(double width) {
    width_ = width;
    arrange();
}

double TextField::height() const { return autoSize_ == "none" ? height_ : layout_.neededHeight(); }

void TextField::set_autoSize(const std::string& autoSize) {
    autoSize_ = lowerCase(autoSize);
    arrange();
}

void TextField::set_wordWrap(bool wraps) {
    layout_.wraps = wraps;
    arrange();
}

void TextField::setWidthAndWrapping(double width, bool wraps) {
    autoSize_ = width > 0 ? "none" : "left";
    width_ = width;
    layout_.wraps = wraps && width > 0;
    arrange();
}

void TextField::arrange() {
    layout_.fieldWidth = autoSize_ == "none" || layout_.wraps ? std::max(1.0, width_) : 0;
    layout_.arrange(text_);
    ++version_;
}

Ref<FlxRect> TextField::getCharBoundaries(int index) const {
    if (index < 0 || std::size_t(index) >= layout_.letters().size()) return nullptr;
    const TextLayout::Letter& letter = layout_.letters()[std::size_t(index)];
    return make<FlxRect>(letter.x, TextLayout::margin + layout_.lineHeight() * double(layout_.lineOf(index)),
                         letter.width, layout_.lineHeight());
}

int TextField::getCharIndexAtPoint(double x, double y) const {
    x += scrollH_;
    const double row = (y - TextLayout::margin) / layout_.lineHeight();
    if (row < 0 || row >= numLines()) return -1;
    const TextLayout::Line& line = layout_.lines()[std::size_t(row)];
    for (std::size_t i = line.begin; i < line.end; ++i) {
        const TextLayout::Letter& letter = layout_.letters()[i];
        if (x >= double(letter.x) && x < double(letter.x + letter.width)) return int(i);
    }
    return -1;
}

void TextField::setSelection(int /*begin*/, int end) {
    if (numLines() > 1) return;
    const double caret = layout_.caretAfter(std::size_t(std::max(0, end))) - TextLayout::margin;
    const double sight = std::max(0.0, width() - 2 * TextLayout::margin);
    // Scroll by whole pixels, so that the letters stay sharp.
    const double least = std::max(0.0, std::ceil(caret - sight)), most = std::ceil(textWidth() - sight);
    set_scrollH(std::max(least, std::min({scrollH_, std::floor(caret), std::max(0.0, most)})));
}

void TextField::set_scrollH(double scroll) {
    if (scroll == scrollH_) return;
    scrollH_ = scroll;
    ++version_;
}

void TextField::render(Canvas& canvas, const Matrix& place, float alpha) {
    const float width = float(this->width()), height = float(this->height()), scroll = float(scrollH_);
    if (background) {
        const Tint tint{float(backgroundColor >> 16 & 255) / 255, float(backgroundColor >> 8 & 255) / 255,
                        float(backgroundColor & 255) / 255, alpha};
        const auto corner = [&](float x, float y) { return Corner{place.x(x, y), place.y(x, y), 0, 0}; };
        canvas.list.quad({Texture::white().get()},
                         {corner(0, 0), corner(width, 0), corner(width, height), corner(0, height)}, tint);
    }
    layout_.draw(canvas.list, {nullptr, nullptr, BlendMode::Normal, true},
                 Matrix::move(-scroll, 0).then(place), {.alpha = alpha}, textColor_, {},
                 {scroll, 0, scroll + width, height}, std::hypot(place.a, place.b));
}
