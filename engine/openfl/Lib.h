// The root of the display list and what belongs to it.
#pragma once

#include "openfl/display/Stage.h"

// `Lib.current.loaderInfo`: where errors end that nobody caught.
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
    // Milliseconds since the program began; after 24 days they go on from the lowest number.
    static int getTimer();
};
