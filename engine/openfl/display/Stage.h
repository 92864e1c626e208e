// The root of everything that the window shows. Its listeners get key events, "resize" and "enterFrame".
#pragma once

#include "lime/ui/Window.h"
#include "openfl/display/Sprite.h"

class Application;

class Stage final : public Sprite {
public:
    static const Class& classTable();
    void init(Ref<Window> window) { this->window = window; }

    Ref<Window> window;
    Ref<Application> application() const;
    int stageWidth() const { return window->width(); }
    int stageHeight() const { return window->height(); }
    // These four have no effect, but scripts may set them.
    std::string align = "topLeft", scaleMode = "noScale";
    double frameRate = 60;
    Ref<DisplayObject> focus;

    // Clears the window and draws everything on it.
    void draw();
};
