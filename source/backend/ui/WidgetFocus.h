// The keyboard focus, which one widget can have. It ends when the mouse is pressed elsewhere, when ESCAPE is
// pressed, or when the widget is no longer updated or drawn. While a widget has the focus, the volume keys
// are off.
#pragma once

#include "backend/ui/Widget.h"

class WidgetFocus {
public:
    // The widget with the focus; null if there is none.
    static const Ref<Widget>& get() { return holder; }
    // Moves the focus. The old widget still has it while its focusEnded() runs. If focusEnded() calls this
    // function, too, that call decides who gets the focus.
    static void give(const Ref<Widget>& widget);
    static void end() { give(nullptr); }
    // Called when a widget is destroyed: ends its focus without calling its focusEnded().
    static void forget(const Widget& widget);

    // Called in each frame, before the screen is updated and after it was drawn.
    static void beginFrame();
    static void endFrame();

private:
    static inline Ref<Widget> holder, wish;
    static inline bool isChanging = false, areVolumeKeysOff = false;
};
