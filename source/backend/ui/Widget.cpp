#include "backend/ui/Widget.h"

#include "backend/ClientPrefs.h"
#include "backend/Paths.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/WidgetFocus.h"
#include "core/Clock.h"
#include "flixel/FlxG.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "flixel/system/frontEnds/CameraFrontEnd.h"

#include <cmath>

namespace {
// A rectangle in pixels of the game.
struct Area {
    double left, top, right, bottom;
    bool hasPointer() const {
        const double x = FlxG::mouse->screenX(), y = FlxG::mouse->screenY();
        return x >= left && x < right && y >= top && y < bottom;
    }
};

Area areaOf(const FlxObject& object, const Ref<FlxCamera>& camera) {
    const Ref<FlxPoint> corner = object.getScreenPosition(nullptr, camera);
    const double zoom = camera->zoom(), halfWidth = camera->width() * 0.5,
                 halfHeight = camera->height() * 0.5;
    const double left = (corner->x() - halfWidth) * zoom + halfWidth + camera->x(),
                 top = (corner->y() - halfHeight) * zoom + halfHeight + camera->y();
    return {left, top, left + object.width() * zoom, top + object.height() * zoom};
}

struct Press {
    double time = Clock::now(), x = FlxG::mouse->screenX(), y = FlxG::mouse->screenY();
    bool isSecondOf(const Press& first) const {
        constexpr double quick = 0.3, near = 10; // seconds, pixels
        return time - first.time < quick && std::hypot(x - first.x, y - first.y) < near;
    }
};
}

struct Widget::Frame {
    int updates = 0, drawings = 0;
    int drawn = 0; // widgets drawn so far in this frame
    struct Cover {
        Area area;
        Layer layer;
    };
    std::vector<Cover> covers;
    std::vector<Ref<Widget>> onTop;
    Layer top; // the topmost cover under the pointer
    bool pointerChanged = false;
    std::optional<Press> closing; // the last press that closed a screen
    bool hasJustClosed = false;

    void beginUpdate() {
        ++updates;
        // Measure the time from now on, because closing the screen may have taken long.
        if (std::exchange(hasJustClosed, false)) closing->time = Clock::now();
        if (FlxG::mouse->justPressed() && closing && Press().isSecondOf(*closing))
            FlxG::mouse->states.dropJustPressed();
        const Layer last = std::exchange(top, {});
        for (const Cover& cover : covers)
            if (cover.layer > top && cover.area.hasPointer()) top = cover.layer;
        const ButtonStates& buttons = FlxG::mouse->states;
        pointerChanged = top != last || FlxG::mouse->justMoved() || buttons.is(ButtonStates::any, 2) ||
                         buttons.is(ButtonStates::any, -1);
    }
    void beginDrawing() {
        ++drawings;
        drawn = 0;
        covers.clear();
    }
    void endDrawing() {
        for (const Ref<Widget>& widget : std::exchange(onTop, {})) widget->drawNow();
    }
};
Widget::Frame Widget::frame;

void Widget::start() {
    FlxG::signals->preUpdate.add([] {
        frame.beginUpdate();
        WidgetFocus::beginFrame();
    });
    FlxG::signals->preDraw.add([] { frame.beginDrawing(); });
    FlxG::signals->postDraw.add([] {
        frame.endDrawing();
        WidgetFocus::endFrame();
    });
}

bool Widget::ownsPointer() { return frame.top != Layer(); }

void Widget::ignoreDoubleClick() {
    if (!FlxG::mouse->justPressed()) return;
    frame.closing = Press();
    frame.hasJustClosed = true;
}

Ref<FlxSprite> Widget::addRectangle(double width, double height, int color, double x, double y) {
    const Ref<FlxSprite> rectangle = makeBox(x, y, width, height, -1);
    rectangle->set_color(color);
    add(rectangle);
    return rectangle;
}

Ref<FlxSprite> Widget::addPushButton(const std::string& image, int width, int height, double x,
                                     const std::string& pushed) {
    const auto button = make<FlxSprite>(x, 0);
    button->loadGraphic(Paths::image("kelvo-ui/" + image, "embed"), true, width, height);
    button->set_antialiasing(ClientPrefs::data->antialiasing); // smooth edges if the window scales the game
    button->animation->add("normal", {0});
    button->animation->add(pushed, {1});
    button->animation->play("normal");
    add(button);
    return button;
}

bool Widget::isPointedAt() const {
    bool isPointed = false;
    each<FlxSprite>([&](const FlxSprite& part) {
        isPointed = isPointed || (part.exists() && part.visible() && isPointedAt(part));
    });
    return isPointed;
}

bool Widget::isAwake() const { return updatedIn_ == frame.updates && drawnIn_ == frame.drawings; }

bool Widget::isPointedAt(const FlxObject& part) const {
    return drawnIn_ == frame.drawings && layer_ >= frame.top && areaOf(part, shownOn_[0]).hasPointer();
}

bool Widget::isPressed(const FlxObject& part) const {
    return FlxG::mouse->justPressed() && isPointedAt(part);
}

bool Widget::pointerMayHaveChanged() const { return frame.pointerChanged || hasWoken_ || hasAppeared_; }

Ref<FlxPoint> Widget::pointer() const { return FlxG::mouse->getScreenPosition(shownOn_[0]); }

Ref<FlxPoint> Widget::pointerFrom(const FlxObject& part) const {
    const Ref<FlxPoint> corner = part.getScreenPosition(nullptr, shownOn_[0]);
    return pointer()->subtract(corner->x(), corner->y());
}

void Widget::update(double elapsed) {
    hasWoken_ = updatedIn_ != frame.updates - 1;
    updatedIn_ = frame.updates;
    FlxSpriteGroup::update(elapsed);
}

void Widget::draw() {
    shownOn_ = cameras();
    if (isOnTop())
        frame.onTop.push_back(this);
    else
        drawNow();
}

void Widget::drawNow() {
    if (isDestroyed() || !shownOn_[0]) return;
    hasAppeared_ = drawnIn_ != frame.drawings - 1;
    drawnIn_ = frame.drawings;
    layer_ = {FlxG::cameras->list.indexOf(shownOn_[0]), ++frame.drawn};
    const CameraScope scope(shownOn_);
    drawParts();
}

void Widget::cover(const FlxObject& part) const {
    if (part.visible()) frame.covers.push_back({areaOf(part, shownOn_[0]), layer_});
}

void Widget::coverAll() const {
    frame.covers.push_back({{-HUGE_VAL, -HUGE_VAL, HUGE_VAL, HUGE_VAL}, layer_});
}

void Widget::destroy() {
    WidgetFocus::forget(*this);
    shownOn_ = nullptr;
    drawnIn_ = -1; // so that isPointedAt() returns false
    FlxSpriteGroup::destroy();
}
