// A list of settings that opens over another screen. Changes apply immediately.
#pragma once

#include "backend/MusicBeatSubstate.h"
#include "options/SettingRow.h"

class FadingRows;

class SettingsList : public MusicBeatSubstate {
public:
    static const Class& classTable();

    int curSelected = 0;
    List<Ref<SettingRow>> optionsArray;
    Ref<FadingRows> grpOptions, grpTexts, checkboxGroup; // labels, values, boxes
    int nextAccept = 5;                                  // frames until keys can change a setting
    double holdTime = 0;                                 // seconds for which left or right is held
    double holdValue = 0;                                // the number while the key is held, before rounding

    virtual void changeSelection(int change = 0);
    virtual void updateTextFrom(const Ref<SettingRow>& row);
    void reloadCheckboxes();
    void update(double elapsed) override;
    void destroy() override;

protected:
    struct Look {
        double x = 0, y = 0; // of the selected label
        bool isBold = false;
        double scale = 1;
        double lettersTop = 0, lettersBottom = 0; // the letters' upper and lower edge, relative to `y`
        double boxIndent = 0, textIndent = 0; // added to `x` for labels with a check box, and with a value
        double gap = 0;                       // between label and value
        double boxX = 0, boxY = 0;            // moves a check box from its usual place
    };
    void createRows(const Look& look);
    // Fades out rows whose letters would leave this area, because something else is shown outside it.
    void keepRowsBetween(double top, double bottom);
    virtual void reset() = 0;
    virtual void leave() = 0;
    // Called when ACCEPT is pressed on a Keybind row.
    virtual void acceptRow() {}
    // Called when the player has chosen another text in a String row.
    virtual void choiceChanged() {}
    // Resets `holdTime`, and sets `holdValue` to the value of the selected row.
    void restartHold();

private:
    void takeStepKeys(double elapsed);
    void toggle();
    void changed(const Ref<SettingRow>& row);

    Look look_;
};
