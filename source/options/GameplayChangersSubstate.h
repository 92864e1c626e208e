// The modifiers of a song: its speed, what a hit and a miss are worth, and so on. Opens over the list of
// songs.
#pragma once

#include "options/GameplayOption.h"
#include "options/SaveOnClose.h"
#include "options/SettingsList.h"

class GameplayChangersSubstate final : public SettingsList {
public:
    static const Class& classTable();

    Ref<GameplayOption> curOption() const { return optionsArray[curSelected].as<GameplayOption>(); }
    void getOptions();
    Ref<GameplayOption> getOptionByName(const std::string& name) const;
    void create() override;

protected:
    void reset() override;
    void leave() override;
    void choiceChanged() override;

private:
    // A constant speed may be higher than one that multiplies the chart's own.
    void fitScrollSpeed();

    SaveOnClose saveOnClose_;
};
