// The one window that tests draw with: textures and programs belong to it.
#pragma once

#include "lime/ui/Window.h"

inline const Ref<Window>& hiddenWindow() {
    static const Ref<Window> window = make<Window>(Window::Attributes{.title = "test", .hidden = true});
    return window;
}
