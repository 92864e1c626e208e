// A button with a label. It acts when the mouse button goes down, not when it comes up.
#pragma once

#include "backend/ui/Widget.h"
#include "backend/ui/WidgetStyle.h"

class KelvoUIButton final : public Widget {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0, const std::string& label = "", const Function<void()>& onClick = {},
              int width = 80, int height = 20);

    static inline const std::string CLICK_EVENT = "button_click";
    bool broadcastButtonEvent = true;
    Function<void()> onClick;

    std::optional<std::string> name; // for scripts and screens; the widget doesn't use it
    const std::string& label() const { return label_; }
    std::string set_label(const std::string& label);
    Ref<FlxSprite> bg;
    Ref<FlxText> text;
    void resize(int width, int height);
    void paint(int color); // sets the colour of the normal state, with a white label
    WidgetStyle clickStyle = widgetStyle(0xFF000000, 0xFFFFFFFF, 1),
                hoverStyle = widgetStyle(0xFFFFFFFF, 0xFF000000, 1),
                normalStyle = widgetStyle(0xFFAAAAAA, 0xFF000000, 1);

    bool isClicked = false; // pressed, and not released yet
    // Set this to check the pointer in the next frame, even if it hasn't moved.
    bool forceCheckNext = true;

    void update(double elapsed) override;
    void destroy() override;

protected:
    void drawParts() override;

private:
    void placeText();
    std::string label_;
    bool isHovered_ = false;
};
