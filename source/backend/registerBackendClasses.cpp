#include "backend/registerBackendClasses.h"

#include "backend/ClientPrefs.h"
#include "backend/Controls.h"
#include "backend/CoolUtil.h"
#include "backend/InputFormatter.h"
#include "backend/Language.h"
#include "backend/Mods.h"
#include "backend/Paths.h"
#include "backend/SaveVariables.h"
#include "backend/WeekData.h"

void registerBackendClasses() {
    registerClasses<Paths, Mods, WeekData, SaveVariables, ClientPrefs, Controls, InputFormatter, CoolUtil,
                    Language>();
    ClientPrefs::start();
}
