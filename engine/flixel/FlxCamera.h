// A camera shows a part of the world in a part of the game's picture.
#pragma once

#include "display/DrawList.h"
#include "flixel/FlxBasic.h"
#include "flixel/math/FlxPoint.h"
#include "flixel/math/FlxRect.h"
#include "flixel/util/FlxAxes.h"

class DisplayObject;
class FlxObject;

enum class FlxCameraFollowStyle { LockOn, Platformer, TopDown, TopDownTight, ScreenByScreen, NoDeadZone };
template<> const Class& enumTable<FlxCameraFollowStyle>();

class FlxCamera : public FlxBasic {
public:
    static const Class& classTable();
    // Width or height 0 means the game's, zoom 0 means 1.
    void init(double x = 0, double y = 0, int width = 0, int height = 0, double zoom = 0);

    // The camera's position in the game's picture.
    double x() const { return x_; }
    void set_x(double x) { x_ = x; }
    double y() const { return y_; }
    void set_y(double y) { y_ = y; }
    int width() const { return width_; }
    void set_width(int width);
    int height() const { return height_; }
    void set_height(int height);
    double zoom() const { return zoom_; }
    virtual void set_zoom(double zoom);
    double alpha() const { return alpha_; }
    void set_alpha(double alpha);
    double angle() const { return angle_; }
    void set_angle(double angle) { angle_ = angle; }
    int color() const { return color_; }
    void set_color(int color);
    // The world position in the upper left corner of the view when the zoom is 1.
    FlxPoint scroll{this};
    int bgColor = int(0xFF000000);
    bool antialiasing = false;
    bool pixelPerfectRender = false;

    // Following a target.
    Ref<FlxObject> target;
    FlxPoint targetOffset{this};
    double followLerp() const { return followLerp_; }
    virtual void set_followLerp(double lerp);
    FlxPoint followLead{this};
    Ref<FlxRect> deadzone;
    FlxCameraFollowStyle style = FlxCameraFollowStyle::LockOn;
    std::optional<double> minScrollX, maxScrollX, minScrollY, maxScrollY;
    void follow(Ref<FlxObject> target, FlxCameraFollowStyle style = FlxCameraFollowStyle::LockOn,
                double lerp = 1);
    void snapToTarget();
    void focusOn(Ref<FlxPoint> point);

    // The visible part of the world, for objects with a scroll factor of 1. The margins are what the zoom
    // hides on each side of the view; they are negative when the camera is zoomed out.
    double viewMarginX() const { return 0.5 * width_ * (1 - 1 / scaleX_); }
    double viewMarginY() const { return 0.5 * height_ * (1 - 1 / scaleY_); }
    double viewX() const { return scroll.x() + viewMarginX(); }
    double viewY() const { return scroll.y() + viewMarginY(); }
    double viewWidth() const { return width_ / scaleX_; }
    double viewHeight() const { return height_ / scaleY_; }

    // Effects. Without `force`, a call is ignored while an effect of the same kind is running.
    void flash(int color = -1, double duration = 1, Function<void()> onComplete = nullptr,
               bool force = false);
    void fade(int color = int(0xFF000000), double duration = 1, bool fadeIn = false,
              Function<void()> onComplete = nullptr, bool force = false);
    void shake(double intensity = 0.05, double duration = 0.5, Function<void()> onComplete = nullptr,
               bool force = true, FlxAxes axes = FlxAxes::XY);
    void stopFlash() { flash_ = {}; }
    void stopFade() { fade_ = {}; }
    void stopShake();
    void stopFX();

    // Filters that change the camera's picture, one after the other. The list is read at every draw, so
    // scripts may change it.
    List<Ref<Object>> filters() const;
    void setFilters(List<Ref<Object>> filters);
    // The camera's picture as a display object. Its `x` and `y` move the picture, and its filters are the
    // camera's.
    Ref<DisplayObject> flashSprite;
    bool filtersEnabled = true;

    void setPosition(double x = 0, double y = 0);
    void setSize(int width, int height);
    void setScale(double x, double y);
    void copyFrom(Ref<FlxCamera> other);
    void update(double elapsed) override;
    void destroy() override;

    // Drawing: sprites add themselves to the list, then render() draws it on the target.
    DrawList& drawList() { return drawList_; }
    bool isShown() const { return visible() && exists() && isListed_; }
    const Tint& tint() const { return tint_; }
    // Whether any part of a box is visible. The position of the box is in pixels from the top left corner of
    // the camera's view at zoom 1.
    bool isInView(double x, double y, double width, double height) const;
    bool canSee(const DrawList::Quad& quad) const;
    void beginDraw();
    // `game` transforms game pixels to pixels of the target.
    void render(const Target& target, const Matrix& game);

protected:
    // The steps of update(), in this order.
    virtual void updateFollow();
    virtual void updateScroll();
    virtual void updateFlash(double elapsed);
    virtual void updateFade(double elapsed);
    virtual void updateFlashSpritePosition() {}
    virtual void updateShake(double elapsed);
    // Moves a scroll position so that the view stays within minScrollX, maxScrollX, minScrollY and
    // maxScrollY.
    Ref<FlxPoint> bindScrollPos(Ref<FlxPoint> scroll);
    // How much of the remaining distance the camera moves in this frame, 0 to 1. This depends on how long the
    // frame took, so that the camera is equally fast at any frame rate.
    double followStep() const;

    FlxPoint _scrollTarget{this};
    Ref<FlxPoint> _lastTargetPosition;
    FlxPoint _point{this};
    double followLerp_ = 1;

private:
    friend class CameraFrontEnd;
    struct Effect {
        int color = 0;
        double duration = 0, left = 0; // seconds; `left` is 0 when the effect isn't running
        bool fadesIn = false;
        bool hasFadedOut = false; // a fade-out has ended, and its colour stays
        Function<void()> onComplete;
    };
    static Function<void()> advance(Effect& effect, double elapsed);

    double x_ = 0, y_ = 0, zoom_ = 1, scaleX_ = 1, scaleY_ = 1, alpha_ = 1, angle_ = 0;
    int width_ = 0, height_ = 0, color_ = -1;
    bool isListed_ = false; // whether FlxG.cameras contains this camera
    Tint tint_;
    Effect flash_, fade_, shake_;
    double shakeIntensity_ = 0, shakeX_ = 0, shakeY_ = 0;
    FlxAxes shakeAxes_ = FlxAxes::XY;
    DrawList drawList_;
};
