// A key was pressed or released, or text was typed. The stage dispatches these events.
#pragma once

#include "openfl/events/Event.h"

class KeyboardEvent final : public Event {
public:
    static const Class& classTable();
    void init(std::string type, int charCode = 0, int keyCode = 0, bool controlKey = false,
              bool altKey = false, bool shiftKey = false);

    int charCode = 0; // the character that the key types, or 0
    int keyCode = 0;  // as in FlxKey
    bool controlKey = false, altKey = false, shiftKey = false;
    double waited = 0; // seconds from the key press until the game could handle it
};
