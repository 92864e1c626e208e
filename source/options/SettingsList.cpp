#include "options/SettingsList.h"

#include "backend/Controls.h"
#include "backend/ui/MenuSounds.h"
#include "objects/AttachedText.h"
#include "objects/CheckboxThingie.h"
#include "objects/MenuRows.h"
#include "options/FadingRows.h"

const Class& SettingsList::classTable() {
    using Me = SettingsList;
    static const Class& table = define<Me, MusicBeatSubstate>("options.SettingsList")
                                    .field("curSelected", &Me::curSelected)
                                    .needed("optionsArray", &Me::optionsArray)
                                    .field("grpOptions", &Me::grpOptions)
                                    .field("grpTexts", &Me::grpTexts)
                                    .field("checkboxGroup", &Me::checkboxGroup)
                                    .field("nextAccept", &Me::nextAccept)
                                    .field("holdTime", &Me::holdTime)
                                    .field("holdValue", &Me::holdValue)
                                    .method("changeSelection", &Me::changeSelection, {0})
                                    .method("updateTextFrom", &Me::updateTextFrom)
                                    .method("reloadCheckboxes", &Me::reloadCheckboxes);
    return table;
}

void SettingsList::createRows(const Look& look) {
    look_ = look;
    while (optionsArray.remove(nullptr)) {} // scripts may have added null
    for (Ref<FadingRows>* const group : {&grpOptions, &grpTexts, &checkboxGroup})
        add(*group = make<FadingRows>());
    for (int i = 0; i < int(optionsArray.size()); ++i) {
        const Ref<SettingRow> row = optionsArray[i];
        const bool hasBox = row->type == OptionType::Bool;
        const double x = look.x + (hasBox ? look.boxIndent : look.textIndent);
        const auto label = make<Alphabet>(x, look.y, row->name, look.isBold);
        label->isMenuItem = true;
        label->setScale(look.scale);
        label->targetY = i;
        label->snapToPosition();
        grpOptions->add(label);
        if (hasBox) {
            const auto box = make<CheckboxThingie>(x - 105, look.y, row->read() == Value(true));
            box->sprTracker = label;
            box->offsetX = look.boxX;
            box->offsetY = look.boxY;
            box->ID = i;
            checkboxGroup->add(box);
        } else {
            const auto value = make<AttachedText>(row->read().toText(), label->width() + look.gap, 0,
                                                  look.isBold, look.scale);
            value->sprTracker = label;
            value->copyAlpha = true;
            value->ID = i;
            grpTexts->add(value);
            row->child = value;
        }
        updateTextFrom(row);
    }
    // Move values and boxes to their labels before the first frame is drawn.
    grpTexts->update(0);
    checkboxGroup->update(0);
}

void SettingsList::changeSelection(int change) {
    curSelected = selectRow(grpOptions, curSelected + change);
    grpTexts->each<AttachedText>(
        [this](AttachedText& text) { text.set_alpha(text.ID == curSelected ? 1 : 0.6); });
    restartHold();
    playSound("scrollMenu");
}

void SettingsList::keepRowsBetween(double top, double bottom) {
    for (const Ref<FadingRows>& rows : {grpOptions, grpTexts, checkboxGroup}) {
        const double depth = rows == checkboxGroup ? CheckboxThingie::distanceToLabel + look_.boxY : 0;
        rows->top = top - look_.lettersTop + depth;
        rows->bottom = bottom - look_.lettersBottom + depth;
    }
}

void SettingsList::restartHold() {
    holdTime = 0;
    holdValue = optionsArray[curSelected]->read().toFloat();
}

void SettingsList::updateTextFrom(const Ref<SettingRow>& row) { row->showValue(); }

void SettingsList::reloadCheckboxes() {
    checkboxGroup->each<CheckboxThingie>(
        [this](CheckboxThingie& box) { box.set_daValue(optionsArray[box.ID]->read() == Value(true)); });
}

void SettingsList::update(double elapsed) {
    MusicBeatSubstate::update(elapsed);
    const Ref<Controls> controls = this->controls();
    if (controls->UI_UP_P()) changeSelection(-1);
    if (controls->UI_DOWN_P()) changeSelection(1);
    if (controls->BACK()) return leave(); // return now, because later changes wouldn't be saved
    if (optionsArray.empty()) return;
    if (nextAccept > 0) {
        --nextAccept;
        return;
    }
    const OptionType type = optionsArray[curSelected]->type;
    if (type != OptionType::Bool && type != OptionType::Keybind)
        takeStepKeys(elapsed);
    else if (controls->ACCEPT())
        type == OptionType::Bool ? toggle() : acceptRow();
    if (controls->RESET()) {
        reset();
        restartHold();
        playSound("cancelMenu");
        reloadCheckboxes();
    }
}

void SettingsList::toggle() {
    const Ref<SettingRow> row = optionsArray[curSelected];
    playSound("scrollMenu");
    row->write(row->read() != Value(true));
    row->change();
    reloadCheckboxes();
}

void SettingsList::changed(const Ref<SettingRow>& row) {
    updateTextFrom(row);
    row->change();
}

void SettingsList::takeStepKeys(double elapsed) {
    constexpr double delay = 0.5;
    const Ref<Controls> controls = this->controls();
    const Ref<SettingRow> row = optionsArray[curSelected];
    const bool isChoice = row->type == OptionType::String, goesLeft = controls->UI_LEFT();
    if (!goesLeft && !controls->UI_RIGHT()) {
        if (holdTime > delay) playSound("scrollMenu");
        holdTime = 0;
        return;
    }
    const bool isLeftPressed = controls->UI_LEFT_P();
    if (isLeftPressed || controls->UI_RIGHT_P()) {
        if (!row->step((isChoice ? isLeftPressed : goesLeft) ? -1 : 1)) return;
        holdValue = row->read().toFloat();
        if (isChoice) choiceChanged();
        changed(row);
        playSound("scrollMenu");
    } else if (holdTime > delay && !isChoice) {
        holdValue = row->bounded(holdValue + row->scrollSpeed * elapsed * (goesLeft ? -1 : 1));
        if (row->writeSnapped(holdValue)) changed(row);
    }
    if (!isChoice) holdTime += elapsed;
}

void SettingsList::destroy() {
    optionsArray = {}; // otherwise the rows' callbacks would keep this page in memory
    MusicBeatSubstate::destroy();
}
