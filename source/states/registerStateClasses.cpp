#include "states/registerStateClasses.h"

#include "states/stages/StageWeek1.h"

void registerStateClasses() { registerClasses<StageWeek1>(); }
