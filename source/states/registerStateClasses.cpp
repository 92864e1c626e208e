/*
 * Registers the classes of screens, editors and their helpers, a group at a time. The headers are
 * needed because registerClasses() takes the classes themselves as template arguments. Some
 * classes, such as SpecialImage, MetaNote and BasePrompt, have no header of their own name in this
 * list and come in through another class's header. StageWeek1 shows what such a class can provide:
 * a static classTable() that builds its table on the first call and returns the same one
 * afterwards.
 */
#include "states/registerStateClasses.h"

#include "states/ErrorState.h"
#include "states/FlashingState.h"
#include "states/FreeplayState.h"
#include "states/LoadingState.h"
#include "states/MainMenuState.h"
#include "states/OutdatedState.h"
#include "states/PlayState.h"
#include "states/ShaderWarningState.h"
#include "states/SongMetadata.h"
#include "states/SorvelCreditsState.h"
#include "states/TitleState.h"
#include "states/UpdatingState.h"
#include "states/editors/CharacterEditorState.h"
#include "states/editors/ChartingState.h"
#include "states/editors/MasterEditorMenu.h"
#include "states/editors/NoteSplashEditorHelpSubState.h"
#include "states/editors/NoteSplashEditorState.h"
#include "states/editors/StageEditorAnimationSubstate.h"
#include "states/editors/StageEditorState.h"
#include "states/editors/WeekEditorFreeplayState.h"
#include "states/editors/WeekEditorState.h"
#include "states/editors/content/EditorPlayState.h"
#include "states/editors/content/ExitConfirmationPrompt.h"
#include "states/editors/content/FileDialogHandler.h"
#include "states/editors/content/Kadra.h"
#include "states/editors/content/KelvoJsonPrinter.h"
#include "states/editors/content/OutputLine.h"
#include "states/editors/content/PreloadListSubState.h"
#include "states/editors/content/WaveformSprite.h"
#include "states/stages/StageWeek1.h"

void registerStateClasses() {
    registerClasses<TitleState, FlashingState, ShaderWarningState, ErrorState>();
    registerClasses<LoadingState, MainMenuState, FreeplayState, SongMetadata, PlayState, StageWeek1>();
    registerClasses<SorvelCreditsState, SpecialImage, OutdatedState, UpdatingState>();
    // WeekEditorPage, the base class of both week editor pages, isn't listed. It is abstract, so
    // no object can be of just that class.
    registerClasses<MasterEditorMenu, CharacterEditorState, WeekEditorState, WeekEditorFreeplayState>();
    registerClasses<NoteSplashEditorState, NoteSplashEditorHelpSubState>();
    registerClasses<ChartingState, ChartingGridSprite, MetaNote, EventMetaNote, WaveformSprite>();
    registerClasses<StageEditorState, StageEditorMetaSprite, StageEditorAnimationSubstate,
                    PreloadListSubState>();
    registerClasses<EditorPlayState, BasePrompt, Prompt, ExitConfirmationPrompt, OutputLine>();
    registerClasses<FileReferenceCustom, FileDialogHandler, KelvoJsonPrinter, Kadra>();
}
