// The only window in which tests draw, with a game in it. All tests share it, because textures and shaders
// belong to its OpenGL context.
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
