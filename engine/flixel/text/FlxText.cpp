#include "flixel/text/FlxText.h"

#include "core/Unicode.h"
#include "display/Filters.h"
#include "flixel/FlxCamera.h"
#include "flixel/FlxG.h"
#include "flixel/FlxGame.h"

#include <algorithm>
#include <cmath>

const Class& FlxText::classTable() {
    using Me = FlxText;
    static const Class& table =
        define<Me, FlxSprite>("flixel.text.FlxText")
            .constructor<double, double, double, std::optional<std::string>, int, bool>(
                {0, 0, 0, "", 8, true})
            .property("text", &Me::get_text, &Me::set_text)
            .property("size", &Me::size, &Me::set_size)
            .property("font", &Me::font, &Me::set_font, &Me::font_)
            .property("alignment", &Me::alignment, &Me::set_alignment)
            .property("bold", &Me::bold, &Me::set_bold)
            .property("italic", &Me::italic, &Me::set_italic)
            .property("underline", &Me::underline, &Me::set_underline)
            .property("letterSpacing", &Me::letterSpacing, &Me::set_letterSpacing)
            .method("setFormat", &Me::setFormat, {nullptr, 8, -1, nullptr, nullptr, 0, true})
            .property("fieldWidth", &Me::fieldWidth, &Me::set_fieldWidth, &Me::fieldWidth_)
            .property("fieldHeight", &Me::fieldHeight, &Me::set_fieldHeight, &Me::fieldHeight_)
            .property("autoSize", &Me::autoSize, &Me::set_autoSize)
            .property("wordWrap", &Me::wordWrap, &Me::set_wordWrap, &Me::wordWrap_)
            .property("borderStyle", &Me::borderStyle, &Me::set_borderStyle, &Me::borderStyle_)
            .property("borderColor", &Me::borderColor, &Me::set_borderColor, &Me::borderColor_)
            .property("borderSize", &Me::borderSize, &Me::set_borderSize, &Me::borderSize_)
            .field("borderQuality", &Me::borderQuality)
            .field("shadowOffset", &Me::shadowOffset)
            .method("setBorderStyle", &Me::setBorderStyle, {0, 1, 1})
            .method("addFormat", &Me::addFormat, {-1, -1})
            .method("removeFormat", &Me::removeFormat, {-1, -1})
            .method("clearFormats", &Me::clearFormats)
            .method("applyMarkup", &Me::applyMarkup)
            .method("drawFrame", &Me::drawFrame, {false})
            .readOnly("textField", &Me::textField);
    return table;
}

void FlxText::init(double x, double y, double fieldWidth, std::optional<std::string> text, int size,
                   bool /*embeddedFont*/) {
    FlxSprite::init(x, y);
    fieldWidth_ = fieldWidth;
    textField->setWidthAndWrapping(fieldWidth_, wordWrap_);
    textField->set_text(text.value_or(""));
    isNull_ = !text;
    change([&](TextLayout& layout) { layout.size = std::max(1, size); });
}

std::optional<std::string> FlxText::get_text() const {
    return isNull_ ? std::nullopt : std::optional(text());
}

void FlxText::set_text(std::optional<std::string> text) {
    isNull_ = !text;
    if (text.value_or("") == this->text()) return;
    textField->set_text(text.value_or(""));
    updateSize();
}

template<class F> void FlxText::change(F&& changes) {
    textField->change(changes);
    updateSize();
}

void FlxText::updateSize() {
    const double width = fieldWidth_ > 0 ? fieldWidth_ : textField->layout().neededWidth();
    const double height = fieldHeight_ > 0 ? fieldHeight_ : textField->layout().neededHeight();
    if (!frame() || frame()->sourceWidth != width || frame()->sourceHeight != height) {
        auto whole = make<FlxFrame>();
        whole->width = whole->sourceWidth = width;
        whole->height = whole->sourceHeight = height;
        set_frame(whole);
        centerOrigin();
    }
    set_width(width);
    set_height(height);
    shownVersion_ = textField->version();
    picture_ = nullptr;
}

void FlxText::set_size(int size) {
    if (size != this->size()) change([&](TextLayout& layout) { layout.size = std::max(1, size); });
}

void FlxText::set_font(std::optional<std::string> font) {
    if (font == font_) return;
    font_ = font;
    change([&](TextLayout& layout) { layout.font = Font::get(font.value_or("")); });
}

void FlxText::set_color(int color) {
    // Only the letters get this colour. So undo what FlxSprite::set_color() does to the whole picture.
    const double red = colorTransform.redMultiplier, green = colorTransform.greenMultiplier,
                 blue = colorTransform.blueMultiplier;
    FlxSprite::set_color(color);
    colorTransform.redMultiplier = red;
    colorTransform.greenMultiplier = green;
    colorTransform.blueMultiplier = blue;
    picture_ = nullptr;
}

void FlxText::set_alignment(TextAlign alignment) {
    if (alignment != this->alignment()) change([&](TextLayout& layout) { layout.align = alignment; });
}

void FlxText::set_bold(bool bold) {
    if (bold != this->bold()) change([&](TextLayout& layout) { layout.bold = bold; });
}

void FlxText::set_italic(bool italic) {
    if (italic != this->italic()) change([&](TextLayout& layout) { layout.italic = italic; });
}

void FlxText::set_underline(bool underline) {
    if (underline != this->underline()) change([&](TextLayout& layout) { layout.underline = underline; });
}

void FlxText::set_letterSpacing(double spacing) {
    if (spacing != letterSpacing()) change([&](TextLayout& layout) { layout.letterSpacing = spacing; });
}

FlxText* FlxText::setFormat(std::optional<std::string> font, int size, int color,
                            std::optional<TextAlign> alignment, std::optional<FlxTextBorderStyle> border,
                            int borderColor, bool /*embeddedFont*/) {
    font_ = font;
    change([&](TextLayout& layout) {
        layout.font = Font::get(font.value_or(""));
        layout.size = std::max(1, size);
        layout.align = alignment.value_or(layout.align);
    });
    set_color(color);
    return setBorderStyle(border.value_or(FlxTextBorderStyle::None), borderColor);
}

void FlxText::set_fieldWidth(double width) {
    if (width == fieldWidth_) return;
    fieldWidth_ = width;
    textField->setWidthAndWrapping(fieldWidth_, wordWrap_);
    updateSize();
}

void FlxText::set_fieldHeight(double height) {
    fieldHeight_ = height;
    updateSize();
}

void FlxText::set_autoSize(bool autoSize) {
    if (autoSize != this->autoSize()) set_fieldWidth(autoSize ? 0 : textField->width());
}

void FlxText::set_wordWrap(bool wraps) {
    if (wraps == wordWrap_) return;
    wordWrap_ = wraps;
    textField->setWidthAndWrapping(fieldWidth_, wordWrap_);
    updateSize();
}

void FlxText::set_borderStyle(FlxTextBorderStyle style) {
    borderStyle_ = style;
    updateBorder();
}

void FlxText::set_borderColor(int color) {
    borderColor_ = color;
    updateBorder();
}

void FlxText::set_borderSize(double size) {
    borderSize_ = size;
    updateBorder();
}

FlxText* FlxText::setBorderStyle(FlxTextBorderStyle style, int color, double size, double quality) {
    borderStyle_ = style;
    borderColor_ = color;
    borderSize_ = size;
    borderQuality = quality;
    updateBorder();
    return this;
}

void FlxText::updateBorder() {
    picture_ = nullptr;
    border_.color = borderColor_;
    border_.copies.clear();
    if (borderStyle_ == FlxTextBorderStyle::None || !(borderSize_ > 0)) return;
    constexpr double farthest = 200;
    if (borderStyle_ == FlxTextBorderStyle::Shadow) {
        const auto away = [&](double offset) {
            return float(std::clamp(borderSize_ * offset, -farthest, farthest));
        };
        border_.copies = {{away(shadowOffset.x()), away(shadowOffset.y())}};
        return;
    }
    constexpr int mostSteps = 32;
    const int steps = borderStyle_ == FlxTextBorderStyle::Outline
                          ? int(std::clamp(borderSize_ * borderQuality, 1.0, double(mostSteps)))
                          : 1;
    for (int step = 1; step <= steps; ++step) {
        const float far = float(std::min(borderSize_, farthest) * step / steps);
        for (int x : {-1, 0, 1})
            for (int y : {-1, 0, 1})
                if (x || y) border_.copies.emplace_back(float(x) * far, float(y) * far);
    }
}

void FlxText::partChanged(const Object& part) {
    FlxSprite::partChanged(part);
    if (&part == &shadowOffset) updateBorder();
}

FlxText* FlxText::addFormat(Ref<FlxTextFormat> format, int start, int end) {
    if (!format) return this;
    formats_.push_back({format, std::max(0, start), end < 0 ? textEnd : end});
    changeFormats();
    return this;
}

FlxText* FlxText::removeFormat(Ref<FlxTextFormat> format, int start, int end) {
    start = std::max(0, start);
    end = end < 0 ? textEnd : end;
    std::vector<Range> left;
    for (const Range& range : formats_) {
        if (range.format != format) {
            left.push_back(range);
            continue;
        }
        if (range.start < start) left.push_back({format, range.start, std::min(range.end, start)});
        if (range.end > end) left.push_back({format, std::max(range.start, end), range.end});
    }
    formats_ = left;
    changeFormats();
    return this;
}

FlxText* FlxText::clearFormats() {
    formats_.clear();
    changeFormats();
    return this;
}

void FlxText::changeFormats() {
    change([&](TextLayout& layout) {
        layout.formatRanges.clear();
        for (const Range& range : formats_)
            layout.formatRanges.push_back({std::size_t(range.start), std::size_t(range.end),
                                           range.format->bold, range.format->italic, range.format->fontColor,
                                           range.format->borderColor});
    });
}

FlxText* FlxText::applyMarkup(std::string text, List<Ref<FlxTextFormatMarkerPair>> rules) {
    formats_.clear();
    std::string plain;
    int letters = 0;
    // For each rule, the position of the letter after its opening marker, or -1 if no such marker is open.
    std::vector<int> starts(rules ? rules.size() : 0, -1);
    for (std::size_t at = 0; at < text.size();) {
        std::size_t rule = 0;
        while (rule < starts.size() && (!rules[rule] || rules[rule]->marker.empty() ||
                                        text.compare(at, rules[rule]->marker.size(), rules[rule]->marker)))
            ++rule;
        if (rule == starts.size()) {
            const CodePoint letter = firstCodePoint(std::string_view(text).substr(at));
            plain.append(text, at, letter.bytes);
            at += letter.bytes;
            ++letters;
            continue;
        }
        at += rules[rule]->marker.size();
        if (starts[rule] >= 0 && rules[rule]->format)
            formats_.push_back({rules[rule]->format, starts[rule], letters});
        starts[rule] = starts[rule] < 0 ? letters : -1;
    }
    // A marker without a closing one formats the rest of the text.
    for (std::size_t rule = 0; rule < starts.size(); ++rule)
        if (starts[rule] >= 0 && rules[rule]->format)
            formats_.push_back({rules[rule]->format, starts[rule], textEnd});
    set_text(plain);
    changeFormats();
    return this;
}

void FlxText::drawFrame(bool force) {
    if (force || shownVersion_ != textField->version()) updateSize();
}

void FlxText::draw() {
    drawFrame(); // a script may have changed textField directly
    FlxSprite::draw();
}

TextLayout::Area FlxText::area() const {
    float reach = 0;
    for (const auto& [x, y] : border_.copies) reach = std::max({reach, std::fabs(x), std::fabs(y)});
    // If the text may be longer than its field, cut it off at the edge. Otherwise leave some room, because
    // slanted letters reach out a little.
    const float overhang = reach + float(size()) / 4;
    const float across = fieldWidth_ > 0 && !textField->wordWrap() ? reach : overhang,
                down = fieldHeight_ > 0 ? reach : overhang;
    return {std::floor(-across), std::floor(-down), std::ceil(float(frame()->sourceWidth) + across),
            std::ceil(float(frame()->sourceHeight) + down)};
}

float FlxText::snapToPixels(const FlxCamera& camera, Matrix& matrix) const {
    const Matrix game = FlxG::game->placement();
    const float zoom = float(camera.width() / camera.viewWidth());
    const float size = zoom * std::hypot(matrix.a, matrix.b);
    if (!(size > 0) || !std::isfinite(size)) return game.a;
    // Round the zoom to a few steps. Otherwise a text that grows would need new letter pictures in every
    // frame.
    const float step = std::exp2(std::round(2 * std::log2(size)) / 2);
    const bool fits = std::fabs(size - step) < 1e-4f && matrix.b == 0 && matrix.c == 0;
    if (fits && !antialiasing()) {
        const auto snap = [&](float& place, double cameraPlace, int length, float start) {
            const float half = float(length) / 2;
            const float pixel = ((place - half) * zoom + half + float(cameraPlace)) * game.a + start;
            place += (std::round(pixel) - pixel) / (zoom * game.a);
        };
        snap(matrix.tx, camera.x(), camera.width(), game.tx);
        snap(matrix.ty, camera.y(), camera.height(), game.ty);
    }
    return game.a * step;
}

void FlxText::drawOn(FlxCamera& camera) {
    if (text().empty()) return;
    Matrix matrix = matrixOn(camera);
    float density = snapToPixels(camera, matrix);
    if (flipX()) matrix = Matrix{-1, 0, 0, 1, float(frame()->sourceWidth), 0}.then(matrix);
    if (flipY()) matrix = Matrix{1, 0, 0, -1, 0, float(frame()->sourceHeight)}.then(matrix);

    // Extend the area to whole pixels of the window.
    TextLayout::Area whole = area();
    whole = {std::floor(whole.left * density) / density, std::floor(whole.top * density) / density,
             std::ceil(whole.right * density) / density, std::ceil(whole.bottom * density) / density};
    TextLayout::Area shown = whole;
    if (clipRect()) {
        shown.left = std::max(shown.left, float(clipRect()->x));
        shown.top = std::max(shown.top, float(clipRect()->y));
        shown.right = std::min(shown.right, float(clipRect()->x + clipRect()->width));
        shown.bottom = std::min(shown.bottom, float(clipRect()->y + clipRect()->height));
    }
    if (!(shown.left < shown.right && shown.top < shown.bottom)) return;
    const float width = whole.right - whole.left, height = whole.bottom - whole.top;
    const auto corner = [&](float x, float y) {
        return Corner{matrix.x(x, y), matrix.y(x, y), (x - whole.left) / width, (y - whole.top) / height};
    };
    const DrawList::Quad quad{corner(shown.left, shown.top), corner(shown.right, shown.top),
                              corner(shown.right, shown.bottom), corner(shown.left, shown.bottom)};
    if (!camera.canSee(quad)) return;

    Look look{nullptr, shader.get(), blend().value_or(BlendMode::Normal), true};
    const Tint tint = tintOn(camera);
    const TextLayout& layout = textField->layout();
    const float scroll = float(textField->scrollH());
    const Matrix scrolled = Matrix::move(-scroll, 0);
    const auto behind = [&](TextLayout::Area area) {
        return TextLayout::Area{area.left + scroll, area.top, area.right + scroll, area.bottom};
    };
    if (!shader && (border_.copies.empty() || tint.alpha >= 1)) {
        layout.draw(camera.drawList(), look, scrolled.then(matrix), tint, color(), border_, behind(shown),
                    density);
        return;
    }
    const int largestPicture = std::min(4096, Texture::largestSide());
    density = std::min(density, float(largestPicture) / std::max(width, height));
    if (!picture_ || pictureDensity_ != density) {
        pictureDensity_ = density;
        const int pixelsWide = std::max(1, int(std::lround(width * density))),
                  pixelsHigh = std::max(1, int(std::lround(height * density)));
        picture_ = borrowSurface(pixelsWide, pixelsHigh);
        DrawList letters;
        layout.draw(letters, {nullptr, nullptr, BlendMode::Normal, true},
                    scrolled.then(Matrix::move(-whole.left, -whole.top)), {}, color(), border_, behind(whole),
                    density);
        letters.draw({picture_.get(), pixelsWide, pixelsHigh}, Matrix::scale(density, density),
                     {0, 0, pixelsWide, pixelsHigh});
    }
    look.texture = picture_.get();
    camera.drawList().quad(look, quad, tint);
}

void FlxText::destroy() {
    FlxSprite::destroy();
    picture_ = nullptr;
}
