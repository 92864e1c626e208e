// Edits the list of files and folders that songs on a stage preload, besides the pictures of the stage's
// objects. Each entry has a key, such as "images/sky", and a combination of StageData::LoadFilters, which
// say when the game needs the file.
#pragma once

#include "backend/MusicBeatSubstate.h"

class FileDialogHandler;
class KelvoUIButton;
class KelvoUICheckBox;
class KelvoUIRadioGroup;
class OutputLine;

class PreloadListSubState final : public MusicBeatSubstate {
public:
    static const Class& classTable();
    // Keys in `lockedList` can't be added. `preloadList` is edited in place, and passed to `saveCallback`
    // when the user saves.
    void init(const Function<void(Map)>& saveCallback = nullptr, const List<std::string>& lockedList = {},
              const Map& preloadList = {});

    List<std::string> lockedList;
    Map preloadList;
    Function<void(Map)> saveCallback;
    Ref<OutputLine> outputTxt;
    Ref<FileDialogHandler> fileDialog;
    Ref<KelvoUIRadioGroup> radioGrp;
    Ref<KelvoUIButton> removeButton;
    Ref<KelvoUICheckBox> lqCheckBox, hqCheckBox, smCheckBox;

    void create() override;
    void update(double elapsed) override;
    void destroy() override;
    void UIEvent(const std::string& id, Ref<Object> sender);
    void showOutput(const std::string& message, bool isError = false);

    std::string getCurCheckedName() const; // empty without a selection
    int getCurLoadFilters() const;
    void updateButtons();
    void addPath(const std::string& path, bool isFolder);

private:
    void showKeys();
    void changeFilters();
    void removeChecked();
    void loadFile();
    void loadFolder();
    void save();
    void leave();

    bool isEdited_ = false;
};
