#include "states/editors/content/PageBuilder.h"

#include "backend/ui/KelvoUIButton.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "backend/ui/KelvoUINumericStepper.h"

PageBuilder::PageBuilder(const Ref<FlxSpriteGroup>& page, const Function<void()>& onEdit)
    : page_(page), onEdit_(onEdit) {}

Ref<FlxText> PageBuilder::addText(double x, double y, const std::string& text, int width) {
    return add(make<FlxText>(x, y, width, text));
}

Ref<KelvoUIButton> PageBuilder::addButton(double x, double y, const std::string& label,
                                          const Function<void()>& onClick, int width) {
    return add(make<KelvoUIButton>(x, y, label, onClick, width));
}

Ref<KelvoUICheckBox> PageBuilder::addCheckBox(double x, double y, const std::string& label, int labelWidth,
                                              const Function<void(bool)>& onChange) {
    const auto box = add(make<KelvoUICheckBox>(x, y, label, labelWidth));
    if (onChange)
        box->onClick = [onChange, onEdit = onEdit_, box = box.get()] {
            onChange(box->checked());
            if (onEdit) onEdit();
        };
    return box;
}

Ref<KelvoUIInputText> PageBuilder::addField(double x, double y, const std::string& label, int width,
                                            const Function<void(std::string)>& onChange) {
    const auto field = add(make<KelvoUIInputText>(x, y, width), label);
    if (onChange)
        field->onChange = [onChange, onEdit = onEdit_](const std::string&, const std::string& text) {
            onChange(text);
            if (onEdit) onEdit();
        };
    return field;
}

Ref<KelvoUINumericStepper> PageBuilder::addStepper(double x, double y, const std::string& label,
                                                   const Numbers& numbers,
                                                   const Function<void(double)>& onChange) {
    const auto stepper =
        add(make<KelvoUINumericStepper>(x, y, numbers.step, numbers.value, numbers.min, numbers.max,
                                        numbers.decimals, numbers.width, numbers.isPercent),
            label);
    if (onChange)
        stepper->onValueChange = [onChange, onEdit = onEdit_, stepper = stepper.get()] {
            onChange(stepper->value());
            if (onEdit) onEdit();
        };
    return stepper;
}

Ref<KelvoUIDropDownMenu> PageBuilder::addMenu(double x, double y, const std::string& label,
                                              const List<std::string>& list,
                                              const Function<void(int, std::string)>& onSelect,
                                              double width) {
    return add(make<KelvoUIDropDownMenu>(x, y, list, onSelect, width), label);
}
