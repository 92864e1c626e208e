#include "registerGameClasses.h"

#include "backend/registerBackendClasses.h"

void registerGameClasses() { registerBackendClasses(); }
