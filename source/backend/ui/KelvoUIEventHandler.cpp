#include "backend/ui/KelvoUIEventHandler.h"

#include "backend/topScreen.h"

const Class& KelvoUIEventHandler::classTable() {
    static const Class& table =
        define<KelvoUIEventHandler>("backend.ui.KelvoUIEventHandler").staticMethod("event", &event);
    return table;
}

void KelvoUIEventHandler::event(const std::string& id, const Ref<Object>& sender) {
    const Value receiver = Value(topScreen()).get("UIEvent");
    if (receiver.isNull()) return;
    const Value arguments[] = {id, sender};
    receiver(arguments);
}
