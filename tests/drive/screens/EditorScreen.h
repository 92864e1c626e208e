// A minimal editor: one text in a panel, with everything that all editors have. To write a new editor, copy
// this one.
#pragma once

#include "backend/MusicBeatState.h"
#include "states/editors/content/UnsavedWork.h"

class FileDialogHandler;
class KelvoUIBox;
class KelvoUIInputText;
class OutputLine;

class EditorScreen final : public MusicBeatState {
public:
    static const Class& classTable();
    std::string text;
    Ref<KelvoUIBox> UI_box;
    Ref<KelvoUIInputText> textInputText;
    Ref<OutputLine> outputTxt;
    Ref<FileDialogHandler> fileDialog;
    bool unsavedProgress() const { return bool(work_); }
    bool isTorn = false; // makes update() throw in every frame

    void create() override;
    void update(double elapsed) override;
    void destroy() override;
    void showOutput(const std::string& message, bool isError = false);
    void save();
    void open();

private:
    void addTextTab();
    UnsavedWork work_;
};
