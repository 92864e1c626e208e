// What all widgets share: the pointer belongs to whatever lies on top under it, as the last frame showed it.
// No press, hover or wheel gets through the background of a box, and an open list or menu has the pointer to
// itself: the press that closes it does nothing else.
#pragma once

#include "backend/ui/KelvoUIEventHandler.h"
#include "flixel/group/FlxSpriteGroup.h"

class Widget : public FlxSpriteGroup {
public:
    // Follows the game's frames from now on.
    static void start();
    // Whether the pointer lies on a box, or a list or menu is open. Screens then leave presses and the wheel
    // alone.
    static bool ownsPointer();
    // A screen has closed. If a press did it, a second one that follows at once isn't for what lay below.
    static void ignoreDoubleClick();

    // Whether the pointer lies on any visible part of it.
    bool isPointedAt() const;
    // Whether the last frame updated and drew it.
    bool isAwake() const;
    // Its time with the keyboard is over: see WidgetFocus.
    virtual void focusEnded() {}
    // Comes before that when Escape ends it: gives up what is typed and doesn't count yet.
    virtual void dropTyped() {}

    void update(double elapsed) override;
    void draw() override;
    void destroy() override;

protected:
    // A new part: a rectangle of one colour.
    Ref<FlxSprite> addPlate(double width, double height, int color = -1, double x = 0, double y = 0);
    // One to push. Its picture holds two frames; the second is the animation called `pushed`.
    Ref<FlxSprite> addKey(const std::string& image, int width, int height, double x = 0,
                          const std::string& pushed = "pressed");

    // Whether the pointer lies on that part, be it a member or not.
    bool isPointedAt(const FlxObject& part) const;
    // The left button went down on it in this frame.
    bool isPressed(const FlxObject& part) const;
    // Whether another part may lie under the pointer than in the last frame, or the widget has slept until
    // now. When it is false, there is no need to look.
    bool pointerMayHaveChanged() const;

    // In the view of the camera that shows the widget.
    Ref<FlxPoint> pointer() const;
    // The same, counted from the upper left corner of a part.
    Ref<FlxPoint> pointerFrom(const FlxObject& part) const;

    // Reports what the player did: to the widget's own callback, then to the screen. Either may destroy the
    // widget or change it, so this comes last, or a look at isDestroyed() after it.
    template<class... A>
    void report(const std::string& event, bool broadcasts, const Function<void(A...)>& callback,
                std::type_identity_t<A>... arguments) {
        if (callback) callback(arguments...);
        if (broadcasts) KelvoUIEventHandler::event(event, this);
    }

    // True: it is drawn after everything else, as an open list is.
    virtual bool isOnTop() const { return false; }
    // The drawing itself.
    virtual void drawParts() { FlxSpriteGroup::draw(); }
    // What was drawn before this widget doesn't get the pointer through the part. Called by drawParts().
    void cover(const FlxObject& part) const;
    void coverAll() const;

private:
    // Where it lies: the camera's place among the cameras, then the order of drawing.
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
