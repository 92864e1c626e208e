// A row in the open list of a drop-down menu.
#pragma once

#include "backend/ui/Widget.h"
#include "backend/ui/WidgetStyle.h"

class KelvoUIDropDownItem final : public Widget {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0, double width = 100);

    WidgetStyle hoverStyle, normalStyle;
    Ref<FlxSprite> bg;
    Ref<FlxText> text;
    Function<void()> onClick;
    // Has no effect, because rows check the pointer in every frame. Scripts may set it.
    bool forceNextUpdate = false;

    const std::optional<std::string>& label() const { return label_; }
    // Sets the text, and makes the row as high as the text needs.
    std::optional<std::string> set_label(const std::optional<std::string>& label);

    void update(double elapsed) override;
    void destroy() override;

protected:
    void drawParts() override;

private:
    std::optional<std::string> label_;
};
