// The way into all editors, and back out of them. The mod chosen here is where they look first.
#pragma once

#include "backend/MusicBeatState.h"

class FlxText;

class MasterEditorMenu final : public MusicBeatState {
public:
    static const Class& classTable();

    List<std::string> options; // the editors by their labels
    Ref<FlxTypedGroup> grpTexts;
    List<std::string> directories{""}; // the mods, after the choice of none
    int curSelected = 0, curDirectory = 0;
    Ref<FlxText> directoryTxt;

    MasterEditorMenu();
    void create() override;
    void update(double elapsed) override;
    void changeSelection(int change = 0);
    void changeDirectory(int change = 0);

private:
    void takeKeys();
    void openEditor();
    void leaveFor(const Ref<FlxState>& screen);
    bool isLeaving_ = false; // the first way out wins
};
