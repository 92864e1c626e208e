/*
 * Builds a list of modifier rows, shows it over a veil and saves the settings when the player
 * leaves. The rows are `GameplayOption`s in `optionsArray`, and other methods here find them by
 * name. The scroll type decides the range and display of the scroll speed, so `limitScrollSpeed()`
 * runs when the rows are built and again from `choiceChanged()`, which also lowers a stored speed
 * that the new range doesn't allow.
 */
#include "options/GameplayChangersSubstate.h"

#include "backend/ClientPrefs.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/MenuSounds.h"

const Class& GameplayChangersSubstate::classTable() {
    using Me = GameplayChangersSubstate;
    static const Class& table = define<Me, SettingsList>("options.GameplayChangersSubstate")
                                    .constructor<>()
                                    .property("curOption", &Me::curOption)
                                    .method("getOptions", &Me::getOptions)
                                    .method("getOptionByName", &Me::getOptionByName);
    return table;
}

void GameplayChangersSubstate::create() {
    add(makeVeil(0.6));
    // The rows must be in `optionsArray` before anything is built from them or selected among
    // them.
    getOptions();
    createRows({.x = 150,
                .y = 360,
                .isBold = true,
                .scale = 0.8,
                .lettersTop = 8,
                .lettersBottom = 52,
                .boxIndent = 60,
                .gap = 40,
                .boxX = -20,
                .boxY = -52});
    keepRowsBetween(110, 670); // fades out rows that the screen's edge would cut off
    changeSelection();
    reloadCheckboxes();
    SettingsList::create();
}

void GameplayChangersSubstate::getOptions() {
    using enum OptionType;
    // Inside this method, `add` hides the group's method of that name: it puts a row into
    // `optionsArray`, not a sprite into the group.
    const auto add = [this](const char* name, const char* variable, OptionType type, const Value& standard,
                            const List<std::string>& options = nullptr) {
        const auto option = make<GameplayOption>(name, variable, type, standard, options);
        optionsArray.push(option);
        return option;
    };
    add("Scroll Type", "scrolltype", String, "multiplicative", {"multiplicative", "constant"});
    struct Factor {
        const char *name, *variable;
        double min, max, step, speed;
        int decimals;
    };
    for (const Factor& factor : {Factor{"Scroll Speed", "scrollspeed", 0.35, 3, 0.05, 2, 2},
                                 {"Playback Rate", "songspeed", 0.5, 3, 0.05, 1, 2},
                                 {"Health Gain Multiplier", "healthgain", 0, 5, 0.1, 2.5, 1},
                                 {"Health Loss Multiplier", "healthloss", 0.5, 5, 0.1, 2.5, 1}}) {
        const auto option = add(factor.name, factor.variable, Float, 1);
        option->minValue = factor.min;
        option->maxValue = factor.max;
        option->changeValue = factor.step;
        option->scrollSpeed = factor.speed;
        option->decimals = factor.decimals;
        option->displayFormat = "%vX";
    }
    add("Instakill on Miss", "instakill", Bool, false);
    add("Practice Mode", "practice", Bool, false);
    add("Botplay", "botplay", Bool, false);
    // Needs the rows "Scroll Type" and "Scroll Speed", so it comes after both have been added.
    limitScrollSpeed();
}

Ref<GameplayOption> GameplayChangersSubstate::getOptionByName(const std::string& name) const {
    for (const Ref<SettingRow>& row : optionsArray)
        if (row->name == name) return row.as<GameplayOption>();
    return nullptr;
}

void GameplayChangersSubstate::limitScrollSpeed() {
    const auto type = getOptionByName("Scroll Type"), speed = getOptionByName("Scroll Speed");
    const bool isConstant = type->getValue() == Value("constant");
    speed->maxValue = isConstant ? 6 : 3;
    speed->displayFormat = isConstant ? "%v" : "%vX";
}

void GameplayChangersSubstate::choiceChanged() {
    limitScrollSpeed();
    const auto speed = getOptionByName("Scroll Speed");
    // A constant speed of 5 is allowed, but after a switch to "multiplicative" the limit is 3, so
    // 5 becomes 3.
    if (speed->getValue().toFloat() > speed->maxValue.toFloat()) speed->setValue(speed->maxValue);
    // The text can change even if the number doesn't, because the display format depends on the
    // scroll type.
    speed->showValue();
}

void GameplayChangersSubstate::reset() {
    for (const Ref<SettingRow>& row : optionsArray) {
        row->reset();
        row->change();
    }
    // The range depends on the scroll type, so it is set again after the loop has gone through all
    // rows.
    choiceChanged();
}

void GameplayChangersSubstate::leave() {
    close();
    ClientPrefs::saveSettings();
    playSound("cancelMenu");
}
