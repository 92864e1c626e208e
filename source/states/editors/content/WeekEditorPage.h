// The base class of both pages of the week editor, WeekEditorState and WeekEditorFreeplayState. It has what
// they share: the week, its file, and the buttons and keys to load, save and leave.
#pragma once

#include "backend/MusicBeatState.h"
#include "states/editors/content/FileDialogHandler.h"
#include "states/editors/content/OutputLine.h"
#include "states/editors/content/UnsavedWork.h"

class KelvoUIBox;

class WeekEditorPage : public MusicBeatState {
public:
    // Starts a new week if `weekFile` is null.
    void init(const Record& weekFile = nullptr);

    Record weekFile{nullptr}; // the content of the week's file, edited in place
    Ref<KelvoUIBox> UI_box;
    Ref<OutputLine> outputTxt;

    static std::string weekFileName; // without ".json"
    static Record loadedWeek;        // just loaded, and shown in the next frame
    static bool loadError;
    static Ref<FileDialogHandler> _file;
    static bool unsavedProgress() { return bool(work); }
    static void loadWeek();
    static void saveWeek(const Record& week);

    void create() override; // call this last
    void update(double elapsed) override;
    // Updates everything on the page from the week.
    virtual void reloadAllShit() = 0;

protected:
    static UnsavedWork work;
    List<Value> songs() const; // empty if the file has none

    // Adds the buttons at the bottom.
    void addFooter(double y, const std::string& otherPage, const Function<void()>& openOtherPage);
    virtual void takeKeys();

private:
    static void startNewWeek();
};
