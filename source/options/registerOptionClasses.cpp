#include "options/registerOptionClasses.h"

#include "options/ControlsSubState.h"
#include "options/GameplayChangersSubstate.h"
#include "options/GameplaySettingsSubState.h"
#include "options/GraphicsSettingsSubState.h"
#include "options/NoteOffsetState.h"
#include "options/NotesColorSubState.h"
#include "options/OptionsState.h"
#include "options/VisualsSettingsSubState.h"

void registerOptionClasses() {
    registerClasses<Option, GameplayOption, BaseOptionsMenu>();
    registerClasses<OptionsState, ControlsSubState, NoteOffsetState, NotesColorSubState>();
    registerClasses<GameplaySettingsSubState, GraphicsSettingsSubState, VisualsSettingsSubState,
                    GameplayChangersSubstate>();
    enumTable<OptionType>();
}
