// The smallest editor: one text, and everything that editors share.
#pragma once

#include "backend/MusicBeatState.h"
#include "states/editors/content/FileDialogHandler.h"
#include "states/editors/content/OutputLine.h"
#include "states/editors/content/UnsavedWork.h"

class EditorScreen final : public MusicBeatState {
public:
    static const Class& classTable();
    std::string text;
    bool isTorn = false; // fails in every frame
    Ref<OutputLine> outputTxt;
    Ref<FileDialogHandler> fileDialog;

    void create() override;
    void update(double elapsed) override;
    void destroy() override;
    void edit(const std::string& text);
    void save();
    void open();
    void leave();
    bool hasUnsavedWork() const { return bool(work_); }

private:
    UnsavedWork work_;
};
