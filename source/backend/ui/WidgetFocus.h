// The one widget that the keyboard belongs to. It ends with a press elsewhere, with Escape, and with whatever
// hides the widget or puts it to sleep; the volume keys rest meanwhile.
#pragma once

#include "backend/ui/Widget.h"

class WidgetFocus {
public:
    // Null: the keys belong to the screen.
    static const Ref<Widget>& get() { return holder; }
    // The old one is told while it still has the focus; whatever it wishes then comes last.
    static void give(const Ref<Widget>& widget);
    static void end() { give(nullptr); }
    // Takes the focus from a widget that is destroyed, which isn't told.
    static void forget(const Widget& widget);

    // The frame's parts: before the screen sees a press, and when it has been drawn.
    static void beginFrame();
    static void endFrame();

private:
    static inline Ref<Widget> holder, wish;
    static inline bool isChanging = false, volumeKeysRest = false;
};
