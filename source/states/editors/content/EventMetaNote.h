// An event in the chart editor: an icon in the grid's first column with a text beside it.
#pragma once

#include "states/editors/content/MetaNote.h"

class EventMetaNote final : public MetaNote {
public:
    static const Class& classTable();
    void init(double time, const List<Value>& entry);

    List<Value> events{nullptr}; // the event's actions in the chart: lists of name, value 1 and value 2

    // Created when the text is first shown.
    Ref<FlxText> eventText;
    bool showsText = true;
    static inline double textGap = 10; // pixels between icon and text
    // Call this after the time or an action has changed.
    void updateEventText();

    void setSustainLength(double, double, double = 1) override {} // events have no length
    void draw() override;
};
