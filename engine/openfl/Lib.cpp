#include "openfl/Lib.h"

#include "core/Clock.h"
#include "lime/app/Application.h"
#include "openfl/events/UncaughtErrorEvent.h"

#include <cstdint>

Ref<RootSprite> Lib::current;

const Class& LoaderInfo::classTable() {
    static const Class& table = define<LoaderInfo, Object>("openfl.display.LoaderInfo")
                                    .readOnly("uncaughtErrorEvents", &LoaderInfo::uncaughtErrorEvents);
    return table;
}

const Class& RootSprite::classTable() {
    static const Class& table = define<RootSprite, Sprite>("openfl.display.MovieClip")
                                    .readOnly("loaderInfo", &RootSprite::loaderInfo);
    return table;
}

const Class& UncaughtErrorEvent::classTable() {
    static const Class& table = define<UncaughtErrorEvent, Event>("openfl.events.UncaughtErrorEvent")
                                    .constant("UNCAUGHT_ERROR", "uncaughtError")
                                    .readOnly("error", &UncaughtErrorEvent::error);
    return table;
}

const Class& Lib::classTable() {
    static const Class& table = define<Lib>("openfl.Lib")
                                    .staticProperty(
                                        "current", +[] { return current; })
                                    .staticProperty(
                                        "application", +[] { return Application::current; })
                                    .staticMethod("getTimer", &getTimer);
    return table;
}

int Lib::getTimer() { return int(std::int64_t(Clock::now() * 1000)); }
