#include "backend/registerBackendClasses.h"

#include "backend/ClientPrefs.h"
#include "backend/CoolUtil.h"
#include "backend/Language.h"
#include "backend/Mods.h"
#include "backend/Paths.h"
#include "backend/SaveVariables.h"
#include "backend/WeekData.h"

void registerBackendClasses() {
    registerClasses<Paths, Mods, WeekData, SaveVariables, ClientPrefs, CoolUtil, Language>();
    ClientPrefs::start();
}
