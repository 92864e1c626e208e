#include "backend/ui/KelvoUIEventHandler.h"

#include "flixel/FlxG.h"
#include "flixel/FlxSubState.h"

const Class& KelvoUIEventHandler::classTable() {
    static const Class& table =
        define<KelvoUIEventHandler>("backend.ui.KelvoUIEventHandler").staticMethod("event", &event);
    return table;
}

void KelvoUIEventHandler::event(const std::string& id, const Ref<Object>& sender) {
    Ref<FlxState> screen = FlxG::state;
    while (screen && screen->subState()) screen = screen->subState();
    const Value receiver = Value(screen).get("UIEvent");
    if (receiver.isNull()) return;
    const Value arguments[] = {id, sender};
    receiver(arguments);
}
