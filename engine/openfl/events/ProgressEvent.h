// How much of a download has arrived. `bytesTotal` is 0 when unknown.
#pragma once

#include "openfl/events/Event.h"

class ProgressEvent : public Event {
public:
    static const Class& classTable();
    void init(std::string type, double bytesLoaded, double bytesTotal);

    double bytesLoaded = 0, bytesTotal = 0;
};
