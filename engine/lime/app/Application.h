// The running program: its window, what it knows of itself, and the way out of its errors.
#pragma once

#include "core/core.h"
#include "flixel/util/FlxSignal.h"
#include "lime/ui/Window.h"

#include <deque>
#include <functional>

class Application final : public Object {
public:
    static const Class& classTable();
    static Ref<Application> current;

    // Opens the window and, with it, the stage.
    static Ref<Application> open(const Window::Attributes& attributes, Map meta = {});
    // Sets window attributes from options "--window-" + attribute + "=" + value; a bare one means true.
    static void readOptions(Window::Attributes& attributes, std::span<const std::string_view> arguments);

    Map meta; // texts such as "title" and "version"
    Ref<Window> window;
    FlxTypedSignal<int> onExit{this};

    // Those that wait here come first, then the system's.
    bool nextEvent(SDL_Event& event);
    void addEvent(const SDL_Event& event);
    void returnEvent(const SDL_Event& event);
    // For a screen that waits for other threads: takes in their results and answers the system, so that the
    // program doesn't count as hung. Presses are dropped. False once the window is to close.
    bool pump();

    // Calls a function; what it throws goes to the listeners of "uncaughtError". Without one the program
    // fails.
    static void guard(const std::function<void()>& function);
    // Where it was thrown, into the log.
    static void traceStack(const std::exception& error);
    // Says what went wrong and ends the program.
    [[noreturn]] static void fail(const std::exception& error);
    // The end of the program, told to whoever listens.
    [[noreturn]] void exit(int code);

private:
    std::deque<SDL_Event> waiting_;
};
