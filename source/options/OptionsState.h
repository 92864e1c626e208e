// The main screen of the options. It opens the pages and saves the settings.
#pragma once

#include "backend/MusicBeatState.h"
#include "options/SaveOnClose.h"

class Alphabet;

class OptionsState final : public MusicBeatState {
public:
    static const Class& classTable();
    static inline int curSelected = 0;
    static inline bool onPlayState = false; // opened from a song, to which the player returns

    List<std::string> options; // the labels of the pages
    Ref<FlxTypedGroup> grpOptions;
    Ref<Alphabet> selectorLeft, selectorRight;

    OptionsState();
    void init();
    void create() override;
    void update(double elapsed) override;
    void changeSelection(int change = 0);
    void openSelectedSubstate(const std::string& label);
    void closeSubState() override;
    void destroy() override;

private:
    void leave();

    SaveOnClose saveOnClose_;
};
