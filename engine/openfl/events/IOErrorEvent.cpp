#include "openfl/events/IOErrorEvent.h"

const Class& IOErrorEvent::classTable() {
    static const Class& table = define<IOErrorEvent, Event>("openfl.events.IOErrorEvent")
                                    .constructor<std::string, std::string>({""})
                                    .field("text", &IOErrorEvent::text)
                                    .constant("IO_ERROR", "ioError");
    return table;
}

void IOErrorEvent::init(std::string type, std::string reason) {
    Event::init(std::move(type));
    text = std::move(reason);
}
