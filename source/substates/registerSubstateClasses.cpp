/*
 * Registers the pause menu, the game-over screen and the score reset together.
 */
#include "substates/registerSubstateClasses.h"

#include "substates/GameOverSubstate.h"
#include "substates/PauseSubState.h"
#include "substates/ResetScoreSubState.h"

void registerSubstateClasses() { registerClasses<PauseSubState, GameOverSubstate, ResetScoreSubState>(); }
