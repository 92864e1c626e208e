#include "registerGameClasses.h"

#include "ApplicationMain.h"
#include "Main.h"
#include "ManifestResources.h"
#include "backend/registerBackendClasses.h"
#include "cutscenes/registerCutsceneClasses.h"
#include "debug/FPSCounter.h"
#include "kelvolua/registerScriptClasses.h"
#include "objects/registerObjectClasses.h"
#include "options/registerOptionClasses.h"
#include "shaders/registerShaderClasses.h"
#include "states/registerStateClasses.h"
#include "substates/registerSubstateClasses.h"

void registerGameClasses() {
    registerBackendClasses();
    registerShaderClasses();
    registerObjectClasses();
    registerCutsceneClasses();
    registerScriptClasses();
    registerStateClasses();
    registerSubstateClasses();
    registerOptionClasses();
    registerClasses<ApplicationMain, ManifestResources, Main, FPSCounter>();
}
