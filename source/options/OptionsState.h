// The hub of the options: leads to their pages and keeps what is set there.
#pragma once

#include "backend/MusicBeatState.h"
#include "options/SaveOnClose.h"

class Alphabet;

class OptionsState final : public MusicBeatState {
public:
    static const Class& classTable();
    static inline int curSelected = 0;
    static inline bool onPlayState = false; // the way back leads to the song

    List<std::string> options; // the pages by their labels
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
