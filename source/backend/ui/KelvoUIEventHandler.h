// Tells the screen that a widget was used: calls the method `UIEvent(id, sender)` of the innermost open
// substate or screen, if it has one.
#pragma once

#include "core/core.h"

class KelvoUIEventHandler {
public:
    static const Class& classTable();
    static void event(const std::string& id, const Ref<Object>& sender);
};
