#include "flixel/FlxCamera.h"

#include "display/Filters.h"
#include "flixel/FlxG.h"
#include "flixel/FlxObject.h"
#include "flixel/math/FlxRandom.h"
#include "openfl/display/Sprite.h"

#include <algorithm>
#include <cmath>

template<> const Class& enumTable<FlxCameraFollowStyle>() {
    using enum FlxCameraFollowStyle;
    static const Class& table =
        defineEnum<FlxCameraFollowStyle>("flixel.FlxCameraFollowStyle", {{"LOCKON", LockOn},
                                                                         {"PLATFORMER", Platformer},
                                                                         {"TOPDOWN", TopDown},
                                                                         {"TOPDOWN_TIGHT", TopDownTight},
                                                                         {"SCREEN_BY_SCREEN", ScreenByScreen},
                                                                         {"NO_DEAD_ZONE", NoDeadZone}});
    return table;
}

const Class& FlxCamera::classTable() {
    using Me = FlxCamera;
    static const Class& table =
        define<Me, FlxBasic>("flixel.FlxCamera")
            .constructor<double, double, int, int, double>({0, 0, 0, 0, 0})
            .property("x", &Me::x, &Me::set_x, &Me::x_)
            .property("y", &Me::y, &Me::set_y, &Me::y_)
            .property("width", &Me::width, &Me::set_width, &Me::width_)
            .property("height", &Me::height, &Me::set_height, &Me::height_)
            .property("zoom", &Me::zoom, &Me::set_zoom, &Me::zoom_)
            .property("alpha", &Me::alpha, &Me::set_alpha, &Me::alpha_)
            .property("angle", &Me::angle, &Me::set_angle, &Me::angle_)
            .property("color", &Me::color, &Me::set_color, &Me::color_)
            .field("scroll", &Me::scroll)
            .field("bgColor", &Me::bgColor)
            .field("antialiasing", &Me::antialiasing)
            .field("pixelPerfectRender", &Me::pixelPerfectRender)
            .field("target", &Me::target)
            .field("targetOffset", &Me::targetOffset)
            .property("followLerp", &Me::followLerp, &Me::set_followLerp, &Me::followLerp_)
            .field("followLead", &Me::followLead)
            .field("deadzone", &Me::deadzone)
            .field("style", &Me::style)
            .field("minScrollX", &Me::minScrollX)
            .field("maxScrollX", &Me::maxScrollX)
            .field("minScrollY", &Me::minScrollY)
            .field("maxScrollY", &Me::maxScrollY)
            .method("follow", &Me::follow, {FlxCameraFollowStyle::LockOn, 1})
            .field("_scrollTarget", &Me::_scrollTarget)
            .field("_point", &Me::_point)
            .field("_lastTargetPosition", &Me::_lastTargetPosition)
            .method("snapToTarget", &Me::snapToTarget)
            .method("focusOn", &Me::focusOn)
            .property("viewMarginX", &Me::viewMarginX)
            .property("viewMarginY", &Me::viewMarginY)
            .property("viewX", &Me::viewX)
            .property("viewY", &Me::viewY)
            .property("viewWidth", &Me::viewWidth)
            .property("viewHeight", &Me::viewHeight)
            .method("flash", &Me::flash, {-1, 1, nullptr, false})
            .method("fade", &Me::fade, {int(0xFF000000), 1, false, nullptr, false})
            .method("shake", &Me::shake, {0.05, 0.5, nullptr, true, FlxAxes::XY})
            .method("stopFlash", &Me::stopFlash)
            .method("stopFade", &Me::stopFade)
            .method("stopShake", &Me::stopShake)
            .method("stopFX", &Me::stopFX)
            .property("filters", &Me::filters, &Me::setFilters)
            .property("_filters", &Me::filters, &Me::setFilters)
            .readOnly("flashSprite", &Me::flashSprite)
            .method("setFilters", &Me::setFilters)
            .field("filtersEnabled", &Me::filtersEnabled)
            .method("setPosition", &Me::setPosition, {0, 0})
            .method("setSize", &Me::setSize)
            .method("setScale", &Me::setScale)
            .method("copyFrom", &Me::copyFrom)
            .method("updateFollow", &Me::updateFollow)
            .method("updateScroll", &Me::updateScroll)
            .method("updateFlash", &Me::updateFlash)
            .method("updateFade", &Me::updateFade)
            .method("updateFlashSpritePosition", &Me::updateFlashSpritePosition)
            .method("updateShake", &Me::updateShake)
            .method("bindScrollPos", &Me::bindScrollPos);
    return table;
}

void FlxCamera::init(double x, double y, int width, int height, double zoom) {
    flashSprite = make<Sprite>();
    setPosition(x, y);
    setSize(width > 0 ? width : FlxG::width, height > 0 ? height : FlxG::height);
    set_zoom(zoom == 0 ? 1 : zoom);
}

List<Ref<Object>> FlxCamera::filters() const { return flashSprite->filters; }
void FlxCamera::setFilters(List<Ref<Object>> filters) { flashSprite->filters = filters; }
void FlxCamera::set_width(int width) { width_ = std::max(0, width); }
void FlxCamera::set_height(int height) { height_ = std::max(0, height); }
void FlxCamera::set_zoom(double zoom) {
    zoom_ = zoom;
    setScale(zoom, zoom);
}
void FlxCamera::set_alpha(double alpha) { alpha_ = std::isnan(alpha) ? 0 : std::clamp(alpha, 0.0, 1.0); }
void FlxCamera::set_color(int color) { color_ = color; }
void FlxCamera::set_followLerp(double lerp) { followLerp_ = std::clamp(lerp, 0.0, 1.0); }

void FlxCamera::setPosition(double x, double y) {
    x_ = x;
    y_ = y;
}

void FlxCamera::setSize(int width, int height) {
    set_width(width);
    set_height(height);
}

void FlxCamera::setScale(double x, double y) {
    scaleX_ = x;
    scaleY_ = y;
}

void FlxCamera::copyFrom(Ref<FlxCamera> other) {
    setPosition(other->x_, other->y_);
    setSize(other->width_, other->height_);
    set_zoom(other->zoom_);
    setScale(other->scaleX_, other->scaleY_);
    scroll.set(other->scroll.x(), other->scroll.y());
    target = other->target;
    targetOffset.set(other->targetOffset.x(), other->targetOffset.y());
    followLerp_ = other->followLerp_;
    followLead.set(other->followLead.x(), other->followLead.y());
    deadzone = other->deadzone;
    style = other->style;
    minScrollX = other->minScrollX;
    maxScrollX = other->maxScrollX;
    minScrollY = other->minScrollY;
    maxScrollY = other->maxScrollY;
    bgColor = other->bgColor;
    antialiasing = other->antialiasing;
}

void FlxCamera::follow(Ref<FlxObject> target, FlxCameraFollowStyle style, double lerp) {
    this->target = target;
    this->style = style;
    set_followLerp(lerp);
    _lastTargetPosition = nullptr;
    _scrollTarget.set(scroll.x(), scroll.y());
    deadzone = style == FlxCameraFollowStyle::ScreenByScreen ? make<FlxRect>(0, 0, width_, height_) : nullptr;
}

void FlxCamera::focusOn(Ref<FlxPoint> point) {
    scroll.set(point->x() - width_ * 0.5, point->y() - height_ * 0.5);
}

void FlxCamera::snapToTarget() {
    updateFollow();
    scroll.set(_scrollTarget.x(), _scrollTarget.y());
}

double FlxCamera::followStep() const { return std::min(1.0, followLerp_ * 60 * FlxG::elapsed); }

void FlxCamera::updateFollow() {
    if (!target) return;
    const double x = target->x() + target->width() / 2 + targetOffset.x();
    const double y = target->y() + target->height() / 2 + targetOffset.y();
    if (!deadzone) {
        _scrollTarget.set(x - width_ * 0.5, y - height_ * 0.5);
    } else if (style == FlxCameraFollowStyle::ScreenByScreen) {
        _scrollTarget.set(_scrollTarget.x() + std::floor((x - _scrollTarget.x()) / viewWidth()) * viewWidth(),
                          _scrollTarget.y() +
                              std::floor((y - _scrollTarget.y()) / viewHeight()) * viewHeight());
    } else {
        const double left = x - deadzone->x, top = y - deadzone->y;
        _scrollTarget.set(std::clamp(_scrollTarget.x(), left - deadzone->width, left),
                          std::clamp(_scrollTarget.y(), top - deadzone->height, top));
    }
    if (followLead.x() != 0 || followLead.y() != 0) {
        if (!_lastTargetPosition) _lastTargetPosition = make<FlxPoint>(target->x(), target->y());
        _scrollTarget.set(_scrollTarget.x() + (target->x() - _lastTargetPosition->x()) * followLead.x(),
                          _scrollTarget.y() + (target->y() - _lastTargetPosition->y()) * followLead.y());
        _lastTargetPosition->set(target->x(), target->y());
    }
    const double part = style == FlxCameraFollowStyle::ScreenByScreen ? 1 : followStep();
    scroll.set(scroll.x() + (_scrollTarget.x() - scroll.x()) * part,
               scroll.y() + (_scrollTarget.y() - scroll.y()) * part);
}

Ref<FlxPoint> FlxCamera::bindScrollPos(Ref<FlxPoint> scroll) {
    const auto bound = [](double place, std::optional<double> least, std::optional<double> most,
                          double margin, double size) {
        // Apply the lower bound last, so that it wins if the view is larger than the space between the
        // bounds.
        if (most) place = std::min(place, *most - size + margin);
        if (least) place = std::max(place, *least - margin);
        return place;
    };
    scroll->set(bound(scroll->x(), minScrollX, maxScrollX, viewMarginX(), width_),
                bound(scroll->y(), minScrollY, maxScrollY, viewMarginY(), height_));
    return scroll;
}

void FlxCamera::updateScroll() { bindScrollPos(&scroll); }

void FlxCamera::flash(int color, double duration, Function<void()> onComplete, bool force) {
    if (!force && flash_.left > 0) return;
    duration = duration > 0 ? duration : 0.000001;
    flash_ = {color, duration, duration, true, false, onComplete};
}

void FlxCamera::fade(int color, double duration, bool fadeIn, Function<void()> onComplete, bool force) {
    if (!force && fade_.left > 0) return;
    duration = duration > 0 ? duration : 0.000001;
    fade_ = {color, duration, duration, fadeIn, false, onComplete};
}

void FlxCamera::shake(double intensity, double duration, Function<void()> onComplete, bool force,
                      FlxAxes axes) {
    if (!force && shake_.left > 0) return;
    duration = duration > 0 ? duration : 0.000001;
    shake_ = {0, duration, duration, false, false, onComplete};
    shakeIntensity_ = intensity;
    shakeAxes_ = axes;
}

void FlxCamera::stopShake() {
    shake_ = {};
    shakeX_ = shakeY_ = 0;
}

void FlxCamera::stopFX() {
    stopFlash();
    stopFade();
    stopShake();
}

// Advances an effect by `elapsed` seconds. Returns the effect's callback if the effect has just ended,
// otherwise null. The caller should call the callback last, because it may start another effect.
Function<void()> FlxCamera::advance(Effect& effect, double elapsed) {
    if (effect.left <= 0) return nullptr;
    effect.left = std::max(0.0, effect.left - elapsed);
    if (effect.left > 0) return nullptr;
    effect.hasFadedOut = !effect.fadesIn;
    return std::exchange(effect.onComplete, nullptr);
}

void FlxCamera::updateFlash(double elapsed) {
    if (const Function<void()> done = advance(flash_, elapsed)) done();
}

void FlxCamera::updateFade(double elapsed) {
    if (const Function<void()> done = advance(fade_, elapsed)) done();
}

void FlxCamera::updateShake(double elapsed) {
    if (shake_.left <= 0) return;
    const Function<void()> done = advance(shake_, elapsed);
    shakeX_ = shakeY_ = 0;
    if (shake_.left > 0) {
        const auto shift = [&](int size) {
            return FlxG::random->Float(-shakeIntensity_ * size, shakeIntensity_ * size);
        };
        if (shakeAxes_ != FlxAxes::Y) shakeX_ = shift(width_);
        if (shakeAxes_ != FlxAxes::X) shakeY_ = shift(height_);
    }
    if (done) done();
}

void FlxCamera::update(double elapsed) {
    if (target) updateFollow();
    updateScroll();
    updateFlash(elapsed);
    updateFade(elapsed);
    updateFlashSpritePosition();
    updateShake(elapsed);
}

void FlxCamera::destroy() {
    FlxBasic::destroy();
    target = nullptr;
    setFilters(nullptr);
    stopFX();
    drawList_.clear();
}

bool FlxCamera::isInView(double x, double y, double width, double height) const {
    // Compare distances from the middle of the view. This runs for every sprite, so it avoids divisions by
    // the scale.
    const auto touches = [](double start, double size, double view, double scale) {
        const double middle = start - view / 2;
        return (middle + size) * scale > -view / 2 && middle * scale < view / 2;
    };
    return touches(x, width, width_, std::fabs(scaleX_)) && touches(y, height, height_, std::fabs(scaleY_));
}

bool FlxCamera::canSee(const DrawList::Quad& quad) const {
    const float left = std::min(std::min(quad[0].x, quad[1].x), std::min(quad[2].x, quad[3].x)),
                right = std::max(std::max(quad[0].x, quad[1].x), std::max(quad[2].x, quad[3].x)),
                top = std::min(std::min(quad[0].y, quad[1].y), std::min(quad[2].y, quad[3].y)),
                bottom = std::max(std::max(quad[0].y, quad[1].y), std::max(quad[2].y, quad[3].y));
    return isInView(left, top, right - left, bottom - top);
}

void FlxCamera::beginDraw() {
    drawList_.clear();
    tint_ = {float(color_ >> 16 & 255) / 255, float(color_ >> 8 & 255) / 255, float(color_ & 255) / 255,
             float(alpha_)};
}

void FlxCamera::render(const Target& target, const Matrix& game) {
    if (!isShown() || width_ <= 0 || height_ <= 0) return;
    const float halfWidth = float(width_) / 2, halfHeight = float(height_) / 2;
    const Matrix zoomed = Matrix::move(-halfWidth, -halfHeight)
                              .then(Matrix::scale(float(scaleX_), float(scaleY_)))
                              .then(Matrix::move(halfWidth + float(shakeX_), halfHeight + float(shakeY_)));

    DrawList behind, above;
    const float width = float(width_), height = float(height_);
    behind.fill(0, 0, width, height, std::uint32_t(bgColor), float(alpha_));
    const auto cover = [&](const Effect& effect) {
        if (effect.left <= 0 && !effect.hasFadedOut) return;
        const double passed = effect.left > 0 ? 1 - effect.left / effect.duration : 1;
        above.fill(0, 0, width, height, std::uint32_t(effect.color),
                   float(effect.fadesIn ? 1 - passed : passed));
    };
    cover(flash_);
    cover(fade_);

    const auto drawOn = [&](const Target& surface, const Matrix& place, const std::array<int, 4>& clip) {
        behind.draw(surface, place, clip);
        drawList_.draw(surface, zoomed.then(place), clip);
        above.draw(surface, place, clip);
    };
    const List<Ref<Object>> filters = this->filters();
    const bool filtered = filtersEnabled && filters && !filters.empty();
    const Matrix place = Matrix::move(float(x_ + flashSprite->x), float(y_ + flashSprite->y)).then(game);
    // A moved or rotated camera must not draw on the black bars beside the game's picture.
    const auto clipTo = [&](const Matrix& area, int areaWidth, int areaHeight) {
        const auto pixel = [](float number) { return int(std::floor(number + 0.5f)); };
        const int left = pixel(std::max(area.tx, game.tx)), top = pixel(std::max(area.ty, game.ty));
        const int right = pixel(std::min(area.x(float(areaWidth), 0), game.x(float(FlxG::width), 0))),
                  bottom = pixel(std::min(area.y(0, float(areaHeight)), game.y(0, float(FlxG::height))));
        return std::array{left, top, right - left, bottom - top};
    };
    if (!filtered && angle_ == 0) {
        drawOn(target, place, clipTo(place, width_, height_));
        return;
    }
    // With filters or an angle, the camera is first drawn to a texture, in the size in which it will appear.
    const int pixelsWide = std::max(1, int(std::lround(width * game.a))),
              pixelsHigh = std::max(1, int(std::lround(height * game.d)));
    const Ref<Texture> picture = borrowSurface(pixelsWide, pixelsHigh);
    drawOn({picture.get(), pixelsWide, pixelsHigh}, Matrix::scale(game.a, game.d),
           {0, 0, pixelsWide, pixelsHigh});
    const Ref<Texture> result = filtered ? applyFilters(filters, picture) : picture;
    DrawList whole;
    const float radians = float(angle_) * 3.14159265f / 180, cosine = std::cos(radians),
                sine = std::sin(radians);
    const Matrix turned = Matrix::move(-halfWidth, -halfHeight)
                              .then({cosine, sine, -sine, cosine, 0, 0})
                              .then(Matrix::move(halfWidth, halfHeight))
                              .then(place);
    const auto corner = [&](float u, float v) {
        return Corner{turned.x(u * width, v * height), turned.y(u * width, v * height), u, v};
    };
    whole.quad({result.get(), nullptr, BlendMode::Normal, angle_ != 0 || antialiasing},
               {corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 1)}, {});
    whole.draw(target, {}, clipTo(game, FlxG::width, FlxG::height));
}
