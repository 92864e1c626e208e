#include "hxvlc/registerVideoClasses.h"

#include "flixel/FlxCamera.h"
#include "hxvlc/flixel/FlxVideoSprite.h"
#include "hxvlc/util/Handle.h"

void registerVideoClasses() { registerClasses<FlxVideoSprite, Video, Handle>(); }
