// The panel for the colours of a skin.
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "states/editors/NoteSplashEditorState.h"
#include "states/editors/content/PageBuilder.h"

namespace {
using Me = NoteSplashEditorState;
constexpr const char* names[] = {"Red", "Green", "Blue"};
constexpr List<int> Me::*colors[] = {&Me::redShader, &Me::greenShader, &Me::blueShader};
constexpr bool Me::*isReplaced[] = {&Me::redEnabled, &Me::greenEnabled, &Me::blueEnabled};
}

void NoteSplashEditorState::addShadersTab() {
    PageBuilder page(shaderUI->getTab("Shader")->menu);
    page.addText(40, 10, "Replacing Color:");
    for (int part = 0; part < 3; ++part) {
        const double y = 30 + 20 * part;
        page.addText(25, y, std::string(names[part]) + ":");
        colorSteppers.push(page.addStepper(60, y, "", {1, 0, 0, 255},
                                           [this, part](double value) { changeColor(part, value); }));
    }
    defaultButton =
        page.addCheckBox(30, 95, "Do not replace", 100, [this](bool isKept) { replaceColor(!isKept); });
    page.labelDistance = 15;
    changeShader = page.addMenu(20, 130, "Color to Replace:", {names[0], names[1], names[2]},
                                [this](int, const std::string&) { showColor(); });
}

void NoteSplashEditorState::parseRGB() {
    const auto listed = config["rgb"].to<List<Value>>();
    for (int i = 0; i < 3; ++i) {
        const bool isMissing = listed && i >= int(listed.size()); // shown as pure red, green or blue
        const Value color = listed ? listed[i] : Value();
        const auto part = [&](int k) {
            return isMissing ? (k == i ? 255 : 0) : color.get(std::string(1, "rgb"[k])).toInt();
        };
        this->*isReplaced[i] = isMissing || !color.isNull();
        this->*colors[i] = this->*isReplaced[i] ? List<int>{part(0), part(1), part(2)} : List<int>{0, 0, 0};
    }
}

void NoteSplashEditorState::setConfigRGB() {
    work_.markChanged();
    config.set("rgb", nullptr);
    if (!redEnabled && !greenEnabled && !blueEnabled) return;
    List<Value> listed;
    for (int i = 0; i < 3; ++i) {
        const List<int>& color = this->*colors[i];
        listed.push(this->*isReplaced[i] ? Value(Record{{"r", color[0]}, {"g", color[1]}, {"b", color[2]}})
                                         : Value());
    }
    config.set("rgb", listed);
}

// Shows the colour that is selected in the menu.
void NoteSplashEditorState::showColor() {
    const int selected = std::max(0, changeShader->selectedIndex());
    for (int part = 0; part < 3; ++part) colorSteppers[part]->set_value((this->*colors[selected])[part]);
    defaultButton->set_checked(!(this->*isReplaced[selected]));
    shaderUI->set_alpha(defaultButton->checked() ? 0.6 : 1);
}

void NoteSplashEditorState::changeColor(int part, double value) {
    const int selected = std::max(0, changeShader->selectedIndex());
    (this->*colors[selected]).set(part, int(value));
    if (this->*isReplaced[selected]) setConfigRGB();
}

void NoteSplashEditorState::replaceColor(bool replaces) {
    this->*isReplaced[std::max(0, changeShader->selectedIndex())] = replaces;
    setConfigRGB();
    showColor();
}
