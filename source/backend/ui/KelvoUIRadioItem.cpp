/*
 * Sets up a check box for use as a row in a radio group.
 */
#include "backend/ui/KelvoUIRadioItem.h"

const Class& KelvoUIRadioItem::classTable() {
    static const Class& table = define<KelvoUIRadioItem, KelvoUICheckBox>("backend.ui.KelvoUIRadioItem")
                                    .constructor<double, double, std::string, int>({0, 0, "", 100})
                                    .field("forceNextUpdate", &KelvoUIRadioItem::forceNextUpdate);
    return table;
}

void KelvoUIRadioItem::init(double x, double y, const std::string& label, int textWidth) {
    KelvoUICheckBox::init(x, y, label, textWidth);
    // The group's addRow() gives each row an onClick that reports the click as a group event, so
    // the row needs none.
    broadcastCheckBoxEvent = false;
}
