#include "objects/Bar.h"

#include "backend/ClientPrefs.h"
#include "backend/Paths.h"
#include "flixel/graphics/FlxGraphic.h"
#include "flixel/math/FlxMath.h"
#include "flixel/util/FlxColor.h"

const Class& Bar::classTable() {
    using Me = Bar;
    static const Class& table =
        define<Me, FlxSpriteGroup>("objects.Bar")
            .constructor<double, double, std::string, Function<double()>, double, double>(
                {"normalUI/healthBar", nullptr, 0, 1})
            .needed("leftBar", &Me::leftBar)
            .needed("rightBar", &Me::rightBar)
            .needed("bg", &Me::bg)
            .field("valueFunction", &Me::valueFunction)
            .property("percent", &Me::percent, &Me::set_percent, &Me::percent_)
            .needed("bounds", &Me::bounds)
            .property("leftToRight", &Me::leftToRight, &Me::set_leftToRight, &Me::leftToRight_)
            .field("barCenter", &Me::barCenter)
            .property("barWidth", &Me::barWidth, &Me::set_barWidth, &Me::barWidth_)
            .property("barHeight", &Me::barHeight, &Me::set_barHeight, &Me::barHeight_)
            .field("barOffset", &Me::barOffset)
            .field("enabled", &Me::enabled)
            .method("setBounds", &Me::setBounds)
            .method("setColors", &Me::setColors, {nullptr, nullptr})
            .method("updateBar", &Me::updateBar)
            .method("regenerateClips", &Me::regenerateClips)
            .method("update", &Me::update);
    return table;
}

void Bar::init(double x, double y, const std::string& image, Function<double()> valueFunction, double lower,
               double upper) {
    FlxSpriteGroup::init(x, y);
    this->valueFunction = valueFunction;
    setBounds(lower, upper);

    const bool isSmooth = ClientPrefs::data->antialiasing;
    bg = make<FlxSprite>();
    bg->loadGraphic(Paths::image(image));
    bg->set_antialiasing(isSmooth);
    set_barWidth(int(bg->width() - 6));
    set_barHeight(int(bg->height() - 6));
    const auto strip = [&](int color) {
        const auto sprite = make<FlxSprite>();
        sprite->makeGraphic(int(bg->width()), int(bg->height()));
        sprite->set_color(color);
        sprite->set_antialiasing(isSmooth);
        return sprite;
    };
    leftBar = strip(FlxColor::WHITE);
    rightBar = strip(FlxColor::BLACK);
    set_antialiasing(isSmooth);
    for (const Ref<FlxSprite>& part : {leftBar, rightBar, bg}) add(part);
    regenerateClips();
}

void Bar::setBounds(const Value& min, const Value& max) {
    bounds.set("min", min);
    bounds.set("max", max);
}

void Bar::setColors(std::optional<int> left, std::optional<int> right) {
    if (left) leftBar->set_color(*left);
    if (right) rightBar->set_color(*right);
}

double Bar::set_percent(double percent) {
    const bool isNew = percent != percent_; // always true for NaN
    percent_ = percent;
    if (isNew) updateBar();
    return percent;
}

bool Bar::set_leftToRight(bool leftToRight) {
    leftToRight_ = leftToRight;
    updateBar();
    return leftToRight;
}

int Bar::set_barWidth(int width) {
    barWidth_ = std::max(0, width);
    regenerateClips();
    return width;
}

int Bar::set_barHeight(int height) {
    barHeight_ = std::max(0, height);
    regenerateClips();
    return height;
}

void Bar::regenerateClips() {
    for (const Ref<FlxSprite>& strip : {leftBar, rightBar}) {
        if (!strip) continue;
        strip->setGraphicSize(int(bg->width()), int(bg->height()));
        strip->updateHitbox();
        strip->set_clipRect(make<FlxRect>(0, 0, int(bg->width()), int(bg->height())));
    }
    updateBar();
}

void Bar::updateBar() {
    if (!leftBar || !rightBar) return;
    leftBar->setPosition(bg->x(), bg->y());
    rightBar->setPosition(bg->x(), bg->y());
    const double share = leftToRight_ ? percent_ / 100 : 1 - percent_ / 100;
    const double leftWidth = barWidth_ * share;
    leftBar->set_clipRect(make<FlxRect>(barOffset.x(), barOffset.y(), leftWidth, barHeight_));
    rightBar->set_clipRect(
        make<FlxRect>(barOffset.x() + leftWidth, barOffset.y(), barWidth_ - leftWidth, barHeight_));
    barCenter = leftBar->x() + leftWidth + barOffset.x();
}

double Bar::percentOf(double value) const {
    if (!bounds) return 0;
    const Value min = bounds["min"], max = bounds["max"];
    if (!min.isNull()) value = std::max(value, min.toFloat());
    if (!max.isNull()) value = std::min(value, max.toFloat());
    const double low = min.toFloat(), high = max.toFloat();
    return low == high ? 0 : FlxMath::remapToRange(value, low, high, 0, 100);
}

void Bar::update(double elapsed) {
    if (enabled) set_percent(valueFunction ? percentOf(valueFunction()) : 0);
    FlxSpriteGroup::update(elapsed);
}

void Bar::destroy() {
    valueFunction = nullptr;
    FlxSpriteGroup::destroy();
}
