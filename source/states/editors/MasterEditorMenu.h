// The menu of all editors. They save new files in the mod that is chosen here, and look there first for the
// file to edit.
#pragma once

#include "backend/MusicBeatState.h"

class FlxText;

class MasterEditorMenu final : public MusicBeatState {
public:
    static const Class& classTable();

    List<std::string> options; // the names of the editors
    Ref<FlxTypedGroup> grpTexts;
    List<std::string> directories{""}; // the mods, after an empty entry for no mod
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
    bool isLeaving_ = false; // another screen is chosen: ignore further keys
};
