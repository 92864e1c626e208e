#include "lime/app/Application.h"

#include "core/Background.h"
#include "core/Log.h"
#include "core/Numbers.h"
#include "flixel/FlxG.h"
#include "lime/ui/Session.h"
#include "openfl/Lib.h"
#include "openfl/events/UncaughtErrorEvent.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cstdlib>

Ref<Application> Application::current;

const Class& Application::classTable() {
    static const Class& table = define<Application, Object>("lime.app.Application")
                                    .staticProperty(
                                        "current", +[] { return current; })
                                    .readOnly("meta", &Application::meta)
                                    .readOnly("window", &Application::window)
                                    .field("onExit", &Application::onExit);
    return table;
}

void Application::readOptions(Window::Attributes& attributes, std::span<const std::string_view> arguments) {
    constexpr std::string_view start = "--window-";
    constexpr std::pair<std::string_view, bool Window::Attributes::*> flags[] = {
        {"resizable", &Window::Attributes::resizable},
        {"fullscreen", &Window::Attributes::fullscreen},
        {"borderless", &Window::Attributes::borderless},
        {"always-on-top", &Window::Attributes::alwaysOnTop},
        {"alwaysOnTop", &Window::Attributes::alwaysOnTop},
        {"vsync", &Window::Attributes::vsync},
        {"maximized", &Window::Attributes::maximized},
        {"minimized", &Window::Attributes::minimized},
        {"hidden", &Window::Attributes::hidden}};
    for (std::string_view argument : arguments) {
        if (!argument.starts_with(start)) continue;
        argument.remove_prefix(start.size());
        const std::size_t equals = argument.find('=');
        const std::string_view name = argument.substr(0, equals);
        const std::string_view value = equals == argument.npos ? "true" : argument.substr(equals + 1);
        for (const auto& [flag, member] : flags)
            if (name == flag) attributes.*member = value == "true" || value == "1";
        if (name == "x") attributes.x = parseInt(value);
        if (name == "y") attributes.y = parseInt(value);
        const int number = parseInt(value).value_or(0);
        if (name == "width" && number >= 1) attributes.width = number;
        if (name == "height" && number >= 1) attributes.height = number;
        if (name == "antialiasing" && number >= 0) attributes.antialiasing = number;
        if (name == "title") attributes.title = value;
    }
}

Ref<Application> Application::open(const Window::Attributes& attributes, Map meta) {
    current = make<Application>();
    current->meta = meta;
    current->window = make<Window>(attributes);
    Session::onLostScreen([] { current->exit(1); });
    FlxG::stage = make<Stage>(current->window);
    Lib::current = make<RootSprite>();
    FlxG::stage->addChild(Lib::current);
    return current;
}

bool Application::nextEvent(SDL_Event& event) {
    if (waiting_.empty()) return window->poll(event);
    event = waiting_.front();
    waiting_.pop_front();
    return true;
}

void Application::addEvent(const SDL_Event& event) { waiting_.push_back(event); }
void Application::returnEvent(const SDL_Event& event) { waiting_.push_front(event); }

bool Application::pump() {
    takeResults();
    std::deque<SDL_Event> kept;
    SDL_Event event;
    while (nextEvent(event)) {
        // Drop only presses: without its release event, a key would stay pressed.
        const bool isPress = event.type == SDL_KEYDOWN || event.type == SDL_TEXTINPUT ||
                             event.type == SDL_MOUSEBUTTONDOWN || event.type == SDL_CONTROLLERBUTTONDOWN;
        if (!isPress) kept.push_back(event);
    }
    waiting_ = std::move(kept);
    return std::ranges::none_of(waiting_, [](const SDL_Event& event) { return event.type == SDL_QUIT; });
}

void Application::guard(const std::function<void()>& function) {
    try {
        function();
    } catch (const std::exception& error) {
        const Ref<EventDispatcher> listeners =
            Lib::current ? Lib::current->loaderInfo->uncaughtErrorEvents : nullptr;
        if (!listeners || !listeners->hasEventListener("uncaughtError")) fail(error);
        try {
            const auto event = make<UncaughtErrorEvent>("uncaughtError", thrownValue(error));
            event->exception = &error;
            listeners->dispatchEvent(event);
        } catch (const std::exception& second) {
            fail(second);
        }
    }
}

void Application::traceStack(const std::exception& error) {
    if (const auto* own = dynamic_cast<const Error*>(&error))
        for (const Error::Frame& frame : own->stack())
            traceLine(frame.function + " in " + frame.file + " (line " + std::to_string(frame.line) + ")");
}

void Application::fail(const std::exception& error) {
    traceStack(error);
    traceError(error.what());
    if (!current || !current->window || !current->window->isHidden())
        Window::showMessage(error.what(), "Error");
    std::_Exit(255);
}

void Application::exit(int code) {
    onExit.dispatch(code);
    // Wait until the decoders of films have stopped: std::exit() destroys data of libraries that they use.
    stopBackground();
    std::exit(code);
}
