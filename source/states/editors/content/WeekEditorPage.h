// What both screens of the week editor share: the week, its file and the way out.
#pragma once

#include "backend/MusicBeatState.h"
#include "states/editors/content/FileDialogHandler.h"
#include "states/editors/content/OutputLine.h"
#include "states/editors/content/UnsavedWork.h"

class KelvoUIBox;

class WeekEditorPage : public MusicBeatState {
public:
    // Without a week it begins a new one.
    void init(const Record& weekFile = nullptr);

    Record weekFile{nullptr}; // what the file holds, changed in place
    Ref<KelvoUIBox> UI_box;
    Ref<OutputLine> outputTxt;

    static std::string weekFileName; // without ".json"
    static Record loadedWeek;        // waits for the next frame of the screen
    static bool loadError;
    static Ref<FileDialogHandler> _file;
    static bool unsavedProgress() { return bool(work); }
    static void loadWeek();
    static void saveWeek(const Record& week);

    void create() override; // to be called last
    void update(double elapsed) override;
    // Shows all of the week anew.
    virtual void reloadAllShit() = 0;

protected:
    static UnsavedWork work;
    List<Value> songs() const; // empty if the file has none

    // The buttons at the bottom. `turn` leads to the other screen.
    void addFooter(double y, const std::string& otherPage, const Function<void()>& turn);
    virtual void takeKeys();

private:
    static void startNewWeek();
};
