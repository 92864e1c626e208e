// The "Song" tab: settings for the whole song.
#include "backend/Conductor.h"
#include "backend/CurrentSong.h"
#include "backend/StageData.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "core/Log.h"
#include "states/editors/ChartingState.h"
#include "states/editors/content/PageBuilder.h"

void ChartingState::addSongTab() {
    PageBuilder page = pageOf("Song");
    songNameInputText = page.addField(10, 25, "Song Name:", 100,
                                      [](const std::string& name) { CurrentSong::SONG.set("song", name); });
    allowVocalsCheckBox = page.addCheckBox(10, 45, "Allow Vocals", 80, [this](bool isAllowed) {
        CurrentSong::SONG.set("needsVoices", isAllowed);
        loadMusic();
    });
    page.addButton(130, 25, "Reload Audio", [this] { loadMusic(true); });

    bpmStepper = page.addStepper(10, 90, "BPM:", {1, 1, 1, 400, 3, 80}, [this](double bpm) {
        CurrentSong::SONG.set("bpm", bpm);
        adaptNotesToNewTimes(cachedSectionTimes);
    });
    scrollSpeedStepper = page.addStepper(100, 90, "Scroll Speed:", {0.1, 1, 0.1, 10, 2},
                                         [](double speed) { CurrentSong::SONG.set("speed", speed); });
    audioOffsetStepper =
        page.addStepper(190, 90, "Audio Offset (ms):", {1, 0, -500, 500}, [this](double offset) {
            Conductor::offset = offset;
            CurrentSong::SONG.set("offset", offset);
            updateWaveform();
        });

    const auto addChoice = [&](double x, double y, const char* label, const char* field,
                               const Function<void()>& onPick) {
        return page.addMenu(x, y, label, nullptr, [field, onPick](int, const std::string& choice) {
            CurrentSong::SONG.set(field, choice);
            if (onPick) onPick();
            trace("selected " + choice);
        });
    };
    const auto showSinger = [this] {
        updateJsonData();
        updateHeads(true);
        loadMusic(); // each character may have a voice track
    };
    girlfriendDropDown = addChoice(10, 210, "Girlfriend:", "gfVersion", nullptr);
    opponentDropDown = addChoice(10, 170, "Opponent:", "player2", showSinger);
    playerDropDown = addChoice(10, 130, "Player:", "player1", showSinger);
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
