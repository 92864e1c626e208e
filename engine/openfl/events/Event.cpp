#include "openfl/events/Event.h"

const Class& Event::classTable() {
    static const Class& table = define<Event, Object>("openfl.events.Event")
                                    .constructor<std::string>()
                                    .field("type", &Event::type)
                                    .readOnly("target", &Event::target)
                                    .constant("ADDED_TO_STAGE", "addedToStage")
                                    .constant("CANCEL", "cancel")
                                    .constant("COMPLETE", "complete")
                                    .constant("ENTER_FRAME", "enterFrame")
                                    .constant("RESIZE", "resize")
                                    .constant("SELECT", "select");
    return table;
}
