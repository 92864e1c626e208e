#include "openfl/events/ProgressEvent.h"

const Class& ProgressEvent::classTable() {
    static const Class& table = define<ProgressEvent, Event>("openfl.events.ProgressEvent")
                                    .constructor<std::string, double, double>({0, 0})
                                    .field("bytesLoaded", &ProgressEvent::bytesLoaded)
                                    .field("bytesTotal", &ProgressEvent::bytesTotal)
                                    .constant("PROGRESS", "progress");
    return table;
}

void ProgressEvent::init(std::string type, double loaded, double total) {
    Event::init(std::move(type));
    bytesLoaded = loaded;
    bytesTotal = total;
}
