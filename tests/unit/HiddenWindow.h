// The one window that tests draw with, with a game in it: textures and programs belong to it.
#pragma once

#include "flixel/FlxGame.h"
#include "flixel/FlxState.h"
#include "lime/app/Application.h"

inline const Ref<Window>& hiddenWindow() {
    if (!Application::current) {
        Application::open({.title = "test", .hidden = true}, {{"company", "maker"}, {"file", "game"}});
        make<FlxGame>(1280, 720, [] { return make<FlxState>(); });
    }
    return Application::current->window;
}
