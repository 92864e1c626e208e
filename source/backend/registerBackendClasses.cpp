#include "backend/registerBackendClasses.h"

#include "backend/BaseStage.h"
#include "backend/ClientPrefs.h"
#include "backend/Conductor.h"
#include "backend/Controls.h"
#include "backend/CoolUtil.h"
#include "backend/Countdown.h"
#include "backend/CustomFadeTransition.h"
#include "backend/Difficulty.h"
#include "backend/DiscordClient.h"
#include "backend/Highscore.h"
#include "backend/InputFormatter.h"
#include "backend/KelvoCamera.h"
#include "backend/Language.h"
#include "backend/Metadata.h"
#include "backend/Mods.h"
#include "backend/MusicBeatState.h"
#include "backend/NoteTypesConfig.h"
#include "backend/Paths.h"
#include "backend/Rating.h"
#include "backend/SaveVariables.h"
#include "backend/Song.h"
#include "backend/StageData.h"
#include "backend/WeekData.h"
#include "backend/animation/KelvoAnimationController.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUIButton.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "backend/ui/KelvoUIRadioGroup.h"
#include "backend/ui/KelvoUISlider.h"

void registerBackendClasses() {
    registerClasses<Paths, Mods, WeekData, SaveVariables, ClientPrefs, Controls, InputFormatter, CoolUtil,
                    Language>();
    registerClasses<Song, Conductor, TempoChange, Difficulty, Rating, Highscore, NoteTypesConfig,
                    KelvoAnimationController, Metadata>();
    registerClasses<KelvoCamera, StageData, BaseStage>();
    enumTable<Countdown>();
    registerClasses<MusicBeatState, MusicBeatSubstate, CustomFadeTransition, DiscordClient,
                    DiscordPresence>();
    registerClasses<KelvoUIEventHandler, KelvoUIBox, KelvoUITab, KelvoUIButton, KelvoUICheckBox,
                    KelvoUIRadioItem, KelvoUIRadioGroup>();
    registerClasses<KelvoUIInputText, KelvoUINumericStepper, KelvoUIDropDownMenu, KelvoUIDropDownItem,
                    KelvoUISlider>();
    ClientPrefs::start();
    Widget::start();
}
