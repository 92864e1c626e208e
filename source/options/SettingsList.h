// A list of settings over another screen: the player goes up and down, and changes the selected one at once.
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
    int nextAccept = 5;                                  // frames in which only moving and leaving count
    double holdTime = 0;                                 // seconds for which left or right is held
    double holdValue = 0;                                // the number that runs meanwhile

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
        double lettersTop = 0, lettersBottom = 0; // of the letters, below that
        double boxIndent = 0, textIndent = 0;     // of labels with a check box, and with a value
        double gap = 0;                           // between label and value
        double boxX = 0, boxY = 0;                // of a check box, beside its usual place
    };
    void createRows(const Look& look);
    // Rows whose letters would pass these heights fade away, beneath whatever stands there.
    void keepRowsBetween(double top, double bottom);
    virtual void reset() = 0;
    virtual void leave() = 0;
    // ACCEPT on a row that is no check box.
    virtual void acceptRow() {}
    // The player has chosen another text.
    virtual void choiceChanged() {}
    // The hold begins anew, at the value of the selected row.
    void restartHold();

private:
    void takeStepKeys(double elapsed);
    void toggle();
    void changed(const Ref<SettingRow>& row);

    Look look_;
};
