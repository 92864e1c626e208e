// The list of gameplay modifiers, such as the playback rate and practice mode. Opens over the list of songs.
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
    // Sets the highest scroll speed that the player can choose. It is higher for a constant speed than for a
    // factor that multiplies the chart's speed.
    void limitScrollSpeed();

    SaveOnClose saveOnClose_;
};
