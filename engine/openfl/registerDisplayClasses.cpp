#include "openfl/registerDisplayClasses.h"

#include "display/BitmapFilter.h"
#include "lime/app/Application.h"
#include "openfl/Lib.h"
#include "openfl/display/Bitmap.h"
#include "openfl/events/KeyboardEvent.h"
#include "openfl/events/UncaughtErrorEvent.h"
#include "openfl/geom/ColorTransform.h"
#include "openfl/ui/Mouse.h"

void registerDisplayClasses() {
    registerClasses<Application, Window, Lib, Stage, Sprite, Bitmap, BitmapData, DisplayObject, Event,
                    EventDispatcher, KeyboardEvent, UncaughtErrorEvent, BitmapFilter, ColorTransform,
                    Mouse>();
    enumTable<BlendMode>();
}
