#include "substates/registerSubstateClasses.h"

#include "substates/GameOverSubstate.h"
#include "substates/PauseSubState.h"

void registerSubstateClasses() { registerClasses<PauseSubState, GameOverSubstate>(); }
