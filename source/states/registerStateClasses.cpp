#include "states/registerStateClasses.h"

#include "states/ErrorState.h"
#include "states/FlashingState.h"
#include "states/PlayState.h"
#include "states/ShaderWarningState.h"
#include "states/TitleState.h"
#include "states/stages/StageWeek1.h"

void registerStateClasses() {
    registerClasses<TitleState, FlashingState, ShaderWarningState, ErrorState>();
    registerClasses<PlayState, StageWeek1>();
}
