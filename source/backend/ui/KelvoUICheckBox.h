// A check box with its label. A press on the box or on the label toggles it.
#pragma once

#include "backend/ui/Widget.h"
#include "flixel/text/FlxText.h"

class KelvoUICheckBox : public Widget {
public:
    static const Class& classTable();
    void init(double x, double y, const std::string& label, int textWidth = 100,
              const Function<void()>& onClick = {});

    static inline const std::string CLICK_EVENT = "checkbox_click";
    bool broadcastCheckBoxEvent = true;
    Function<void()> onClick;

    bool checked() const { return checked_; }
    bool set_checked(bool checked);
    std::optional<std::string> name; // for scripts and screens; the widget doesn't use it
    const std::string& label() const { return text->text(); }
    std::string set_label(const std::string& label);
    Ref<FlxSprite> box;
    Ref<FlxText> text;

    // Loads the pictures of both states into `box`.
    virtual void boxGraphic();
    void update(double elapsed) override;
    void destroy() override;

protected:
    void loadBox(const std::string& image);

private:
    bool checked_ = false;
};
