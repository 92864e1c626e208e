// The base class of everything on the display list: the game as a whole, and what is drawn on top of it or
// beside it. Positions and sizes are in pixels of the window.
#pragma once

#include "display/DrawList.h"
#include "openfl/events/EventDispatcher.h"

class DisplayObjectContainer;
class Stage;

// Collects what display objects draw. Code that draws to the target directly calls flush() first, so that the
// order stays right.
struct Canvas {
    Target target;
    DrawList list;
    void flush();
};

class DisplayObject : public EventDispatcher {
public:
    static const Class& classTable();

    double x = 0, y = 0, scaleX = 1, scaleY = 1, rotation = 0, alpha = 1;
    bool visible = true;
    std::string name;
    List<Ref<Object>> filters = nullptr; // only FlxGame and FlxCamera apply them

    virtual double width() const { return contentWidth() * scaleX; }
    virtual void set_width(double width);
    virtual double height() const { return contentHeight() * scaleY; }
    virtual void set_height(double height);
    Ref<DisplayObjectContainer> parent() const;
    // Null when the object isn't on the stage.
    Ref<Stage> stage() const;

    // Called each frame while on the stage.
    virtual void enterFrame(int /*milliseconds*/) {}
    // `place` transforms the object's own pixels to pixels of the canvas.
    virtual void render(Canvas& /*canvas*/, const Matrix& /*place*/, float /*alpha*/) {}
    void renderAt(Canvas& canvas, const Matrix& parent, float alpha);
    // Dispatches "addedToStage" or "removedFromStage" to the object and everything inside it.
    virtual void dispatchStageEvent(const char* type);

protected:
    virtual double contentWidth() const { return 0; }
    virtual double contentHeight() const { return 0; }

private:
    friend class DisplayObjectContainer;
    Weak<DisplayObjectContainer> parent_;
};
