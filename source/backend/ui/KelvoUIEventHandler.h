// Tells the screen that the player looks at what its widgets are used for: the innermost open one gets
// `UIEvent(id, sender)`, when it has such a method.
#pragma once

#include "core/core.h"

class KelvoUIEventHandler {
public:
    static const Class& classTable();
    static void event(const std::string& id, const Ref<Object>& sender);
};
