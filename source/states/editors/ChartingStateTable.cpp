// What scripts and test scenarios can use of the chart editor, and its lists of keys and events.
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUIButton.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "backend/ui/KelvoUISlider.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/text/FlxText.h"
#include "flixel/util/FlxSave.h"
#include "states/editors/ChartingState.h"
#include "states/editors/content/FileDialogHandler.h"
#include "states/editors/content/WaveformSprite.h"

const Class& ChartingState::classTable() {
    using Me = ChartingState;
    static const Class& table =
        define<Me, MusicBeatState>("states.editors.ChartingState")
            .constructor<bool>({true})
            .constant("defaultEvents", defaultEvents)
            .constant("keysArray", keysArray)
            .constant("SHOW_EVENT_COLUMN", SHOW_EVENT_COLUMN)
            .constant("GRID_COLUMNS_PER_PLAYER", GRID_COLUMNS_PER_PLAYER)
            .constant("GRID_PLAYERS", GRID_PLAYERS)
            .constant("GRID_SIZE", GRID_SIZE)
            .property("curQuant", &Me::curQuant, &Me::set_curQuant)
            .field("curSec", &Me::curSec)
            .field("curZoom", &Me::curZoom)
            .field("zoomList", &Me::zoomList)
            .field("quantizations", &Me::quantizations)
            .field("quantColors", &Me::quantColors)
            .field("scrollY", &Me::scrollY)
            .field("forceDataUpdate", &Me::forceDataUpdate)
            .field("lastBeatHit", &Me::lastBeatHit)
            .field("songFinished", &Me::songFinished)
            .field("playbackRate", &Me::playbackRate)
            .field("showPreviousSection", &Me::showPreviousSection)
            .field("showNextSection", &Me::showNextSection)
            .field("showNoteTypeLabels", &Me::showNoteTypeLabels)
            .field("lockedEvents", &Me::lockedEvents)
            .field("camUI", &Me::camUI)
            .field("bg", &Me::bg)
            .field("prevGridBg", &Me::prevGridBg)
            .field("gridBg", &Me::gridBg)
            .field("nextGridBg", &Me::nextGridBg)
            .field("waveformSprite", &Me::waveformSprite)
            .field("dummyArrow", &Me::dummyArrow)
            .field("vortexIndicator", &Me::vortexIndicator)
            .field("eventLockOverlay", &Me::eventLockOverlay)
            .field("timeLine", &Me::timeLine)
            .field("eventIcon", &Me::eventIcon)
            .field("mustHitIndicator", &Me::mustHitIndicator)
            .field("strumLineNotes", &Me::strumLineNotes)
            .field("behindRenderedNotes", &Me::behindRenderedNotes)
            .field("curRenderedNotes", &Me::curRenderedNotes)
            .field("movingNotes", &Me::movingNotes)
            .field("icons", &Me::icons)
            .field("selectionBox", &Me::selectionBox)
            .field("autoSaveIcon", &Me::autoSaveIcon)
            .field("tipBg", &Me::tipBg)
            .field("infoText", &Me::infoText)
            .field("outputTxt", &Me::outputTxt)
            .field("fullTipText", &Me::fullTipText)
            .field("notes", &Me::notes)
            .field("events", &Me::events)
            .field("selectedNotes", &Me::selectedNotes)
            .field("isMovingNotes", &Me::isMovingNotes)
            .field("ignoreClickForThisFrame", &Me::ignoreClickForThisFrame)
            .field("copiedNotes", &Me::copiedNotes)
            .field("copiedEvents", &Me::copiedEvents)
            .field("undoActions", &Me::undoActions)
            .field("currentUndo", &Me::currentUndo)
            .field("cachedSectionRow", &Me::cachedSectionRow)
            .field("cachedSectionTimes", &Me::cachedSectionTimes)
            .field("cachedSectionCrochets", &Me::cachedSectionCrochets)
            .field("cachedSectionBPMs", &Me::cachedSectionBPMs)
            .field("vocals", &Me::vocals)
            .field("opponentVocals", &Me::opponentVocals)
            .field("waveformEnabled", &Me::waveformEnabled)
            .field("waveformTarget", &Me::waveformTarget)
            .field("chartEditorSave", &Me::chartEditorSave)
            .field("theme", &Me::theme)
            .field("gridColors", &Me::gridColors)
            .field("gridColorsOther", &Me::gridColorsOther)
            .field("vortexEnabled", &Me::vortexEnabled)
            .field("autoSaveCap", &Me::autoSaveCap)
            .field("backupLimit", &Me::backupLimit)
            .field("autoSaveTime", &Me::autoSaveTime)
            .field("mainBox", &Me::mainBox)
            .field("infoBox", &Me::infoBox)
            .field("upperBox", &Me::upperBox)
            .field("fileDialog", &Me::fileDialog)
            .field("outputAlpha", &Me::outputAlpha)
            .field("overwriteSavedSomething", &Me::overwriteSavedSomething)
            .field("characterData", &Me::characterData)
            .field("eventsList", &Me::eventsList)
            .field("curEventSelected", &Me::curEventSelected)
            .field("noteTypes", &Me::noteTypes)
            .field("susLengthLastVal", &Me::susLengthLastVal)
            .field("_shouldReset", &Me::_shouldReset)
            .field("songNameInputText", &Me::songNameInputText)
            .field("value1InputText", &Me::value1InputText)
            .field("value2InputText", &Me::value2InputText)
            .field("gameOverSndInputText", &Me::gameOverSndInputText)
            .field("gameOverLoopInputText", &Me::gameOverLoopInputText)
            .field("gameOverRetryInputText", &Me::gameOverRetryInputText)
            .field("noteTextureInputText", &Me::noteTextureInputText)
            .field("noteSplashesInputText", &Me::noteSplashesInputText)
            .field("allowVocalsCheckBox", &Me::allowVocalsCheckBox)
            .field("mustHitCheckBox", &Me::mustHitCheckBox)
            .field("gfSectionCheckBox", &Me::gfSectionCheckBox)
            .field("altAnimSectionCheckBox", &Me::altAnimSectionCheckBox)
            .field("changeBpmCheckBox", &Me::changeBpmCheckBox)
            .field("mouseSnapCheckBox", &Me::mouseSnapCheckBox)
            .field("ignoreProgressCheckBox", &Me::ignoreProgressCheckBox)
            .field("instMuteCheckBox", &Me::instMuteCheckBox)
            .field("playerMuteCheckBox", &Me::playerMuteCheckBox)
            .field("opponentMuteCheckBox", &Me::opponentMuteCheckBox)
            .field("noRGBCheckBox", &Me::noRGBCheckBox)
            .field("bpmStepper", &Me::bpmStepper)
            .field("scrollSpeedStepper", &Me::scrollSpeedStepper)
            .field("audioOffsetStepper", &Me::audioOffsetStepper)
            .field("changeBpmStepper", &Me::changeBpmStepper)
            .field("beatsPerSecStepper", &Me::beatsPerSecStepper)
            .field("susLengthStepper", &Me::susLengthStepper)
            .field("strumTimeStepper", &Me::strumTimeStepper)
            .field("hitsoundPlayerStepper", &Me::hitsoundPlayerStepper)
            .field("hitsoundOpponentStepper", &Me::hitsoundOpponentStepper)
            .field("metronomeStepper", &Me::metronomeStepper)
            .field("instVolumeStepper", &Me::instVolumeStepper)
            .field("playerVolumeStepper", &Me::playerVolumeStepper)
            .field("opponentVolumeStepper", &Me::opponentVolumeStepper)
            .field("stageDropDown", &Me::stageDropDown)
            .field("playerDropDown", &Me::playerDropDown)
            .field("opponentDropDown", &Me::opponentDropDown)
            .field("girlfriendDropDown", &Me::girlfriendDropDown)
            .field("noteTypeDropDown", &Me::noteTypeDropDown)
            .field("eventDropDown", &Me::eventDropDown)
            .field("gameOverCharDropDown", &Me::gameOverCharDropDown)
            .field("playbackSlider", &Me::playbackSlider)
            .field("showLastGridButton", &Me::showLastGridButton)
            .field("showNextGridButton", &Me::showNextGridButton)
            .field("noteTypeLabelsButton", &Me::noteTypeLabelsButton)
            .field("vortexEditorButton", &Me::vortexEditorButton)
            .field("selectedEventText", &Me::selectedEventText)
            .field("eventDescriptionText", &Me::eventDescriptionText)
            .method("create", &Me::create)
            .method("update", &Me::update)
            .method("openSubState", &Me::openSubState)
            .method("closeSubState", &Me::closeSubState)
            .method("_cacheSections", &Me::_cacheSections)
            .method("sectionAt", &Me::sectionAt)
            .method("getMinNoteTime", &Me::getMinNoteTime)
            .method("getMaxNoteTime", &Me::getMaxNoteTime)
            .method("insertNote", &Me::insertNote)
            .method("sortNotes", &Me::sortNotes)
            .method("reloadNotes", &Me::reloadNotes)
            .method("updateChartData", &Me::updateChartData)
            .method("adaptNotesToNewTimes", &Me::adaptNotesToNewTimes)
            .method("resetSelectedNotes", &Me::resetSelectedNotes)
            .method("onSelectNote", &Me::onSelectNote)
            .method("updateSelectionBox", &Me::updateSelectionBox)
            .method("stopMovingNotes", &Me::stopMovingNotes)
            .method("copySelectedNotes", &Me::copySelectedNotes)
            .method("deleteSelectedNotes", &Me::deleteSelectedNotes)
            .method("selectSection", &Me::selectSection)
            .method("addUndoAction", &Me::addUndoAction)
            .method("undo", &Me::undo)
            .method("redo", &Me::redo)
            .method("actionPushNotes", &Me::actionPushNotes)
            .method("actionRemoveNotes", &Me::actionRemoveNotes)
            .method("actionReplaceNotes", &Me::actionReplaceNotes)
            .method("setSongPlaying", &Me::setSongPlaying)
            .method("isSongPlaying", &Me::isSongPlaying)
            .method("songLength", &Me::songLength)
            .method("setSongPosition", &Me::setSongPosition)
            .method("updateAudioVolume", &Me::updateAudioVolume)
            .method("onSongComplete", &Me::onSongComplete)
            .method("updateWaveform", &Me::updateWaveform)
            .method("updateScrollY", &Me::updateScrollY)
            .method("openEditorPlayState", &Me::openEditorPlayState)
            .method("goToPlayState", &Me::goToPlayState)
            .method("backUp", &Me::backUp)
            .method("UIEvent", &Me::UIEvent)
            .method("updateGridVisibility", &Me::updateGridVisibility)
            .method("updateVortexColor", &Me::updateVortexColor)
            .method("updateJsonData", &Me::updateJsonData)
            .method("reloadNotesDropdowns", &Me::reloadNotesDropdowns)
            .method("updateSelectedEventText", &Me::updateSelectedEventText)
            .method("updateNotesRGB", &Me::updateNotesRGB)
            .method("onChartLoaded", &Me::onChartLoaded)
            .method("openNewChart", &Me::openNewChart)
            .method("loadChart", &Me::loadChart)
            .method("prepareReload", &Me::prepareReload)
            .method("saveChart", &Me::saveChart, {true})
            .method("overwriteCheck", &Me::overwriteCheck, {nullptr, false})
            .method("createEvent", &Me::createEvent)
            .method("positionNoteYOnTime", &Me::positionNoteYOnTime)
            .method("showVortex", &Me::showVortex)
            .method("loadSection", &Me::loadSection, {nullptr})
            .method("createNote", &Me::createNote, {nullptr})
            .method("softReloadNotes", &Me::softReloadNotes, {false})
            .method("moveSelectedNotes", &Me::moveSelectedNotes, {0, 0})
            .method("pasteCopiedNotesToSection", &Me::pasteCopiedNotesToSection, {true, true})
            .method("loadMusic", &Me::loadMusic, {false})
            .method("setPitch", &Me::setPitch, {nullptr})
            .method("showOutput", &Me::showOutput, {false})
            .method("changeTheme", &Me::changeTheme, {true})
            .method("updateHeads", &Me::updateHeads, {false})
            .method("positionNoteXByData", &Me::positionNoteXByData, {nullptr});
    return table;
}

const List<int> ChartingState::keysArray = {FlxKey::ONE,  FlxKey::TWO, FlxKey::THREE, FlxKey::FOUR,
                                            FlxKey::FIVE, FlxKey::SIX, FlxKey::SEVEN, FlxKey::EIGHT};

const List<List<std::string>> ChartingState::defaultEvents = {
    List<std::string>{"", "Nothing. Yep, that's right."},
    List<std::string>{"Rope And Kettle Spotlight",
                      "Used in Rope And Kettle,\nValue 1: 0/1 = ON/OFF,\n2 = Target Dad\n3 = Target BF"},
    List<std::string>{
        "Hey!",
        "Plays the \"Hey!\" animation from Low Tide Hello,\nValue 1: BF = Only Boyfriend, GF = Only "
        "Girlfriend,\nSomething else = Both.\nValue 2: Custom animation duration,\nleave it blank for 0.6s"},
    List<std::string>{
        "Set GF Speed",
        "Sets GF head bopping speed,\nValue 1: 1 = Normal speed,\n2 = 1/2 speed, 4 = 1/4 speed "
        "etc.\nUsed on Fog Horn Race during the beatbox parts.\n\nWarning: Value must be integer!"},
    List<std::string>{"Pier Glow",
                      "Exclusive to Week 3\nValue 1: 0/1/2 = OFF/ON/Reset Gradient\n \nNo, i won't add it to "
                      "other weeks."},
    List<std::string>{"Kill Henchmen", "For Mom's songs, don't use this please, i love them :("},
    List<std::string>{"Add Camera Zoom",
                      "Used on Fog Horn Race on that one \"hard\" part\nValue 1: Camera zoom add (Default: "
                      "0.015)\nValue 2: UI zoom add (Default: 0.03)\nLeave the values blank if you want to "
                      "use Default."},
    List<std::string>{"BG Freaks Expression", "Should be used only in \"school\" Stage!"},
    List<std::string>{"Trigger BG Ghouls", "Should be used only in \"pier\" Stage!"},
    List<std::string>{"Play Animation",
                      "Plays an animation on a Character,\nonce the animation is completed,\nthe animation "
                      "changes to Idle\n\nValue 1: Animation to play.\nValue 2: Character (Dad, BF, GF)"},
    List<std::string>{"Camera Follow Pos",
                      "Value 1: X\nValue 2: Y\n\nThe camera won't change the follow point\nafter using "
                      "this, for getting it back\nto normal, leave both values blank."},
    List<std::string>{"Alt Idle Animation",
                      "Sets a specified postfix after the idle animation name.\nYou can use this to trigger "
                      "'idle-alt' if you set\nValue 2 to -alt\n\nValue 1: Character to set (Dad, BF or "
                      "GF)\nValue 2: New postfix (Leave it blank to disable)"},
    List<std::string>{
        "Screen Shake",
        "Value 1: Camera shake\nValue 2: HUD shake\n\nEvery value works as the following example: "
        "\"1, 0.05\".\nThe first number (1) is the duration.\nThe second number (0.05) is the "
        "intensity."},
    List<std::string>{"Change Character",
                      "Value 1: Character to change (Dad, BF, GF)\nValue 2: New character's name"},
    List<std::string>{"Change Scroll Speed",
                      "Value 1: Scroll Speed Multiplier (1 is default)\nValue 2: Time it takes to change "
                      "fully in seconds."},
    List<std::string>{"Set Property", "Value 1: Variable name\nValue 2: New value"},
    List<std::string>{"Play Sound",
                      "Value 1: Sound file name\nValue 2: Volume (Default: 1), ranges from 0 to 1"},
    List<std::string>{"Load Video Sprite", "Value 1: Video name to load before playing (for precaching)"},
    List<std::string>{"Play Video Sprite", "Plays the video that is loaded"},
    List<std::string>{"Remove Video Sprite", "Removes the current video that is playing"},
};
