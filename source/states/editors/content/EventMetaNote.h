// An event in the chart editor: an icon in the grid's first column with a text beside it.
#pragma once

#include "states/editors/content/MetaNote.h"

class EventMetaNote final : public MetaNote {
public:
    static const Class& classTable();
    void init(double time, const List<Value>& entry);

    List<Value> events{nullptr}; // what happens then, in the chart: lists of name, value 1 and value 2

    // Made when it is first shown.
    Ref<FlxText> eventText;
    bool showsText = true;
    static inline double textGap = 10; // pixels between icon and text
    // To be called after a change of time or of what happens.
    void updateEventText();

    void setSustainLength(double, double, double = 1) override {} // events last no time
    void draw() override;
};
