#include "openfl/events/KeyboardEvent.h"

const Class& KeyboardEvent::classTable() {
    using Me = KeyboardEvent;
    static const Class& table =
        define<Me, Event>("openfl.events.KeyboardEvent")
            .constructor<std::string, int, int, bool, bool, bool>({0, 0, false, false, false})
            .constant("KEY_DOWN", "keyDown")
            .constant("KEY_UP", "keyUp")
            .field("charCode", &Me::charCode)
            .field("keyCode", &Me::keyCode)
            .field("controlKey", &Me::controlKey)
            .field("ctrlKey", &Me::controlKey)
            .field("altKey", &Me::altKey)
            .field("shiftKey", &Me::shiftKey);
    return table;
}

void KeyboardEvent::init(std::string type, int charCode, int keyCode, bool controlKey, bool altKey,
                         bool shiftKey) {
    Event::init(std::move(type));
    this->charCode = charCode;
    this->keyCode = keyCode;
    this->controlKey = controlKey;
    this->altKey = altKey;
    this->shiftKey = shiftKey;
}
