// Adds widgets to a page, such as that of a panel's tab. Positions are relative to the page's corner. A label
// is placed above its widget; an empty label is left out. Callbacks get the new value after the user has
// changed it.
#pragma once

#include "flixel/group/FlxSpriteGroup.h"
#include "flixel/text/FlxText.h"

class KelvoUIButton;
class KelvoUICheckBox;
class KelvoUIDropDownMenu;
class KelvoUIInputText;
class KelvoUINumericStepper;

class PageBuilder {
public:
    // `onEdit` is called after the callbacks of fields, steppers and check boxes.
    explicit PageBuilder(const Ref<FlxSpriteGroup>& page, const Function<void()>& onEdit = nullptr);

    double labelDistance = 18; // from the top of a label to the top of its widget

    Ref<FlxText> addText(double x, double y, const std::string& text, int width = 0);
    Ref<KelvoUIButton> addButton(double x, double y, const std::string& label,
                                 const Function<void()>& onClick, int width = 80);
    // The label is beside the box, not above it.
    Ref<KelvoUICheckBox> addCheckBox(double x, double y, const std::string& label, int labelWidth = 100,
                                     const Function<void(bool)>& onChange = nullptr);
    Ref<KelvoUIInputText> addField(double x, double y, const std::string& label, int width = 100,
                                   const Function<void(std::string)>& onChange = nullptr);
    struct Numbers {
        double step = 1, value = 0, min = -999, max = 999;
        int decimals = 0, width = 60;
        bool isPercent = false;
    };
    Ref<KelvoUINumericStepper> addStepper(double x, double y, const std::string& label,
                                          const Numbers& numbers,
                                          const Function<void(double)>& onChange = nullptr);
    Ref<KelvoUIDropDownMenu> addMenu(double x, double y, const std::string& label,
                                     const List<std::string>& list,
                                     const Function<void(int, std::string)>& onSelect, double width = 100);

    // Adds any other widget.
    template<class Widget> Ref<Widget> add(const Ref<Widget>& widget, const std::string& label = "") {
        if (!label.empty()) addText(widget->x(), widget->y() - labelDistance, label);
        page_->add(widget);
        return widget;
    }

private:
    const Ref<FlxSpriteGroup> page_;
    const Function<void()> onEdit_;
};
