// The running program: its window, metadata, events and error handling.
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
    // Sets window attributes from options such as "--window-width=800". An option without a value means true.
    static void readOptions(Window::Attributes& attributes, std::span<const std::string_view> arguments);

    Map meta; // texts such as "name" and "version"
    Ref<Window> window;
    FlxTypedSignal<int> onExit{this};

    // Gets the next event: first those of addEvent() and returnEvent(), then the system's. False when there
    // is none.
    bool nextEvent(SDL_Event& event);
    void addEvent(const SDL_Event& event);    // adds the event after the waiting ones
    void returnEvent(const SDL_Event& event); // puts the event back before the waiting ones
    // For loops that wait for other threads: takes in their results and fetches the system's events, so that
    // the desktop doesn't regard the program as hung. Drops key and button presses and keeps the other events
    // for nextEvent(). Returns false when the window should close.
    bool pump();

    // Calls a function and passes its exceptions to the listeners of "uncaughtError". Without a listener, an
    // exception ends the program through fail().
    static void guard(const std::function<void()>& function);
    // Logs the functions, files and lines where the error was thrown.
    static void traceStack(const std::exception& error);
    // Shows the error message and ends the program.
    [[noreturn]] static void fail(const std::exception& error);
    // Dispatches `onExit` and ends the program.
    [[noreturn]] void exit(int code);

private:
    std::deque<SDL_Event> waiting_;
};
