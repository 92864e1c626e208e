/*
 * Makes the engine's classes and enums known to the script system in one call. Classes are handed
 * over in groups, as type arguments of registerClasses, and enums one at a time through enumTable.
 * The names that scripts use come from the tables of the types, not from their C++ names:
 * FlxShader, for example, defines itself as flixel.system.FlxShader. FlxSound and FlxSoundGroup
 * aren't listed here, because registerSoundClasses handles them.
 */
#include "flixel/registerFlixelClasses.h"

#include "flixel/FlxG.h"
#include "flixel/FlxGame.h"
#include "flixel/FlxSprite.h"
#include "flixel/FlxSubState.h"
#include "flixel/addons/display/FlxBackdrop.h"
#include "flixel/addons/display/FlxGridOverlay.h"
#include "flixel/addons/display/FlxPieDial.h"
#include "flixel/addons/display/FlxRuntimeShader.h"
#include "flixel/addons/display/shapes/FlxShapeCircle.h"
#include "flixel/addons/transition/FlxTransitionableState.h"
#include "flixel/animation/FlxAnimationController.h"
#include "flixel/effects/FlxFlicker.h"
#include "flixel/graphics/frames/FlxAtlasFrames.h"
#include "flixel/graphics/frames/FlxTileFrames.h"
#include "flixel/group/FlxSpriteGroup.h"
#include "flixel/input/gamepad/FlxGamepadManager.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "flixel/input/mouse/FlxMouseEventManager.h"
#include "flixel/text/FlxText.h"
#include "flixel/tweens/FlxTweenManager.h"
#include "flixel/ui/FlxBar.h"
#include "flixel/util/FlxGradient.h"
#include "flixel/util/FlxSpriteUtil.h"
#include "flixel/util/FlxTimerManager.h"
#include "openfl/filters/ShaderFilter.h"
#include "openfl/text/TextFormat.h"

void registerFlixelClasses() {
    registerClasses<FlxG, FlxGame, FlxBasic, FlxObject, FlxSprite, FlxCamera, FlxGroup, FlxSpriteGroup,
                    FlxState, FlxSubState, FlxTransitionableState, FlxAnimation, FlxAnimationController>();
    registerClasses<FlxKey, FlxKeyboard, FlxMouse, FlxMouseEventManager, FlxGamepad, FlxGamepadInputID,
                    FlxGamepadManager>();
    // The call is made for its effect, so it has to stay although nothing uses a result.
    enumTable<FlxGamepadModel>();
    registerClasses<FlxEase, FlxTween, FlxTweenManager, FlxTimer, FlxTimerManager, FlxFlicker>();
    registerClasses<FlxGraphic, FlxFrame, FlxFramesCollection, FlxAtlasFrames, FlxTileFrames>();
    enumTable<FlxTweenType>();
    registerClasses<FlxText, FlxTextFormat, FlxTextFormatMarkerPair, TextField, TextFormat>();
    enumTable<FlxTextBorderStyle>();
    registerClasses<FlxBackdrop, FlxBar, FlxPieDial, FlxShapeCircle, FlxGradient, FlxGridOverlay,
                    FlxSpriteUtil>();
    enumTable<FlxBarFillDirection>();
    enumTable<FlxPieDialShape>();
    // ShaderParameter belongs with the shaders: FlxShader makes one for each uniform name it
    // finds, and scripts set its `value` or `input`.
    registerClasses<FlxShader, FlxGraphicsShader, FlxRuntimeShader, ShaderParameter, ShaderFilter>();
}
