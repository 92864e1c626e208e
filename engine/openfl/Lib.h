// `Lib.current`, the sprite that contains the whole game, with the listeners for uncaught errors.
#pragma once

#include "openfl/display/Stage.h"

// `Lib.current.loaderInfo`: listeners of `uncaughtErrorEvents` get an event for each error that nobody
// caught.
class LoaderInfo final : public Object {
public:
    static const Class& classTable();
    Ref<EventDispatcher> uncaughtErrorEvents = make<EventDispatcher>();
};

class RootSprite final : public Sprite {
public:
    static const Class& classTable();
    Ref<LoaderInfo> loaderInfo = make<LoaderInfo>();
};

class Lib {
public:
    static const Class& classTable();
    static Ref<RootSprite> current;
    // Milliseconds since the program began. After 24 days, the number becomes negative, because an Int has
    // only 32 bits.
    static int getTimer();
};
