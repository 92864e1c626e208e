#include "kelvolua/registerScriptClasses.h"

#include "kelvolua/ModchartSprite.h"

void registerScriptClasses() { registerClasses<ModchartSprite>(); }
