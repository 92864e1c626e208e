// The base of all widgets. Widgets and screens underneath a box don't notice presses, hovering or the wheel
// on it. "Underneath" means drawn earlier in the last frame. While a list, menu or help is open, nothing else
// reacts to the pointer, so the press that closes a list or menu has no other effect.
#pragma once

#include "backend/ui/KelvoUIEventHandler.h"
#include "flixel/group/FlxSpriteGroup.h"

class Widget : public FlxSpriteGroup {
public:
    // Called once at startup: connects the widgets to the game's frames.
    static void start();
    // Whether the pointer is on a box, or a list, menu or help is open. Screens must then ignore presses and
    // the wheel.
    static bool ownsPointer();
    // Call this when a screen closes. If a press has closed it, a second press shortly after is ignored.
    // Otherwise a double click would also press something on the screen below.
    static void ignoreDoubleClick();

    // Whether the pointer is on any visible part of the widget.
    bool isPointedAt() const;
    // Whether the widget was updated and drawn in the last frame.
    bool isAwake() const;
    // Called when the widget loses the keyboard focus: see WidgetFocus.
    virtual void focusEnded() {}
    // Called before focusEnded() if ESCAPE has ended the focus: discards typed text that hasn't been applied
    // yet.
    virtual void dropTyped() {}

    void update(double elapsed) override;
    void draw() override;
    void destroy() override;

protected:
    // Adds a rectangle of one colour to the widget.
    Ref<FlxSprite> addRectangle(double width, double height, int color = -1, double x = 0, double y = 0);
    // Adds a small button. Its picture has two frames: the animation "normal", and the animation called
    // `pushed`.
    Ref<FlxSprite> addPushButton(const std::string& image, int width, int height, double x = 0,
                                 const std::string& pushed = "pressed");

    // Whether the pointer is on this object, which needn't be a member of the widget.
    bool isPointedAt(const FlxObject& part) const;
    // Whether the left mouse button was pressed on this object in this frame.
    bool isPressed(const FlxObject& part) const;
    // Whether the pointer or a mouse button has changed since the last frame, or the widget has just
    // reappeared. If false, there is no need to check the pointer.
    bool pointerMayHaveChanged() const;

    // The pointer's position in the view of the camera that shows the widget.
    Ref<FlxPoint> pointer() const;
    // The pointer's position relative to the upper left corner of a part.
    Ref<FlxPoint> pointerFrom(const FlxObject& part) const;

    // Reports what the player did: first to the widget's own callback, then to the screen. Either may change
    // or destroy the widget. So call this last, or check isDestroyed() afterwards.
    template<class... A>
    void report(const std::string& event, bool broadcasts, const Function<void(A...)>& callback,
                std::type_identity_t<A>... arguments) {
        if (callback) callback(arguments...);
        if (broadcasts) KelvoUIEventHandler::event(event, this);
    }

    // Whether the widget is drawn after everything else, like an open list.
    virtual bool isOnTop() const { return false; }
    // Draws the widget. Override this instead of draw().
    virtual void drawParts() { FlxSpriteGroup::draw(); }
    // Call these in drawParts(), so that widgets below this one ignore the pointer: cover() in the area of
    // the part, coverAll() on the whole screen.
    void cover(const FlxObject& part) const;
    void coverAll() const;

private:
    // The widget's place in the drawing order: the camera's index, then the widget's number in this frame.
    struct Layer {
        std::ptrdiff_t camera = -1;
        int number = 0;
        auto operator<=>(const Layer&) const = default;
    };
    struct Frame;
    static Frame frame;
    void drawNow();

    CameraList shownOn_{nullptr};
    Layer layer_;
    int updatedIn_ = -1, drawnIn_ = -1;
    bool hasWoken_ = false, hasAppeared_ = false;
};
