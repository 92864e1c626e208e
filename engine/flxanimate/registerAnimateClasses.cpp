/*
 * Makes the three classes of animated figures available in one call.
 */
#include "flxanimate/registerAnimateClasses.h"

#include "flxanimate/FlxAnimate.h"
#include "flxanimate/frames/FlxAnimateFrames.h"

void registerAnimateClasses() { registerClasses<FlxAnimate, FlxAnim, FlxAnimateFrames>(); }
