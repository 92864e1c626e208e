#include "registerGameClasses.h"

#include "backend/registerBackendClasses.h"
#include "objects/registerObjectClasses.h"
#include "shaders/registerShaderClasses.h"

void registerGameClasses() {
    registerBackendClasses();
    registerShaderClasses();
    registerObjectClasses();
}
