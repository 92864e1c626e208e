#include "kelvolua/registerScriptClasses.h"

#include "kelvolua/CustomFlxColor.h"
#include "kelvolua/CustomInterp.h"
#include "kelvolua/CustomSubstate.h"
#include "kelvolua/DebugLuaText.h"
#include "kelvolua/HScript.h"
#include "kelvolua/LuaUtils.h"
#include "kelvolua/ModchartAnimateSprite.h"
#include "kelvolua/ModchartSprite.h"
#include "kelvolua/ReflectionFunctions.h"
#include "kelvolua/ShaderFunctions.h"
#include "kelvolua/TambloLua.h"

void registerScriptClasses() {
    registerClasses<ModchartSprite, ModchartAnimateSprite, DebugLuaText, CustomFlxColor, CustomSubstate,
                    TambloLua, LuaUtils, ReflectionFunctions, ShaderFunctions, HScript, CustomInterp>();
}
