// The "Song" tab: what holds for the whole song.
#include "backend/Conductor.h"
#include "backend/CurrentSong.h"
#include "backend/StageData.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUIButton.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "core/Log.h"
#include "states/editors/ChartingState.h"
#include "states/editors/content/addLabelled.h"

void ChartingState::addSongTab() {
    FlxSpriteGroup& page = *mainBox->getTab("Song")->menu;
    songNameInputText = addLabelled(page, "Song Name:", make<KelvoUIInputText>(10, 25, 100));
    songNameInputText->onChange = [](const std::string&, const std::string& name) {
        CurrentSong::SONG.set("song", name);
    };
    allowVocalsCheckBox = make<KelvoUICheckBox>(10, 45, "Allow Vocals", 80, [this] {
        CurrentSong::SONG.set("needsVoices", allowVocalsCheckBox->checked());
        loadMusic();
    });
    page.add(allowVocalsCheckBox);
    page.add(make<KelvoUIButton>(130, 25, "Reload Audio", [this] { loadMusic(true); }));

    bpmStepper = addLabelled(page, "BPM:", make<KelvoUINumericStepper>(10, 90, 1, 1, 1, 400, 3, 80));
    bpmStepper->onValueChange = [this] {
        CurrentSong::SONG.set("bpm", bpmStepper->value());
        adaptNotesToNewTimes(cachedSectionTimes);
    };
    scrollSpeedStepper =
        addLabelled(page, "Scroll Speed:", make<KelvoUINumericStepper>(100, 90, 0.1, 1, 0.1, 10, 2));
    scrollSpeedStepper->onValueChange = [this] {
        CurrentSong::SONG.set("speed", scrollSpeedStepper->value());
    };
    audioOffsetStepper =
        addLabelled(page, "Audio Offset (ms):", make<KelvoUINumericStepper>(190, 90, 1, 0, -500, 500));
    audioOffsetStepper->onValueChange = [this] {
        Conductor::offset = audioOffsetStepper->value();
        CurrentSong::SONG.set("offset", Conductor::offset);
        updateWaveform();
    };

    const auto addChoice = [&](double x, double y, const char* label, const char* field,
                               const Function<void()>& onPick) {
        const auto pick = [field, onPick](int, const std::string& choice) {
            CurrentSong::SONG.set(field, choice);
            if (onPick) onPick();
            trace("selected " + choice);
        };
        return addLabelled(page, label, make<KelvoUIDropDownMenu>(x, y, nullptr, pick));
    };
    const auto showSinger = [this] {
        updateJsonData();
        updateHeads(true);
        loadMusic(); // with his own voice
    };
    playerDropDown = addChoice(10, 130, "Player:", "player1", showSinger);
    opponentDropDown = addChoice(10, 170, "Opponent:", "player2", showSinger);
    girlfriendDropDown = addChoice(10, 210, "Girlfriend:", "gfVersion", nullptr);
    stageDropDown =
        addChoice(150, 130, "Stage:", "stage", [] { StageData::loadDirectory(CurrentSong::SONG); });
}

void ChartingState::onChartLoaded() {
    const Chart chart = CurrentSong::chart();
    songNameInputText->set_text(chart.song());
    allowVocalsCheckBox->set_checked(chart.needsVoices());
    bpmStepper->set_value(chart.bpm());
    scrollSpeedStepper->set_value(chart.speed());
    audioOffsetStepper->set_value(chart.offset());
    playerDropDown->set_selectedLabel(chart.player1());
    opponentDropDown->set_selectedLabel(chart.player2());
    girlfriendDropDown->set_selectedLabel(chart.gfVersion());
    stageDropDown->set_selectedLabel(chart.stage());
    showData();
}
