// The "Charting" tab: how the editor plays and scrolls. Nothing here changes the chart.
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "backend/ui/KelvoUISlider.h"
#include "flixel/util/FlxSave.h"
#include "states/editors/ChartingState.h"
#include "states/editors/content/PageBuilder.h"

void ChartingState::addChartingTab() {
    PageBuilder page = pageOf("Charting");
    page.addText(10, 10, "Any options here won't actually affect gameplay!", 280)
        ->set_alignment(TextAlign::Center);

    const auto changeRate = [this](double rate) {
        playbackRate = rate;
        setPitch();
    };
    playbackSlider = page.add(make<KelvoUISlider>(50, 35, changeRate, 1, 0.1, 5, 200));
    playbackSlider->set_label("Playback Rate");

    const auto addOption = [&](double x, const char* label, const char* key) {
        const Record saved = chartEditorSave->data;
        const auto box =
            page.addCheckBox(x, 95, label, 100, [saved, key](bool isOn) { saved.set(key, isOn); });
        box->set_checked(saved[key].toBool());
        return box;
    };
    mouseSnapCheckBox = addOption(10, "Mouse Scroll Snap", "mouseScrollSnap");
    ignoreProgressCheckBox = addOption(160, "Ignore Progress Warnings", "ignoreProgressWarns");

    constexpr PageBuilder::Numbers loudness{0.2, 0, 0, 1, 1};
    hitsoundPlayerStepper = page.addStepper(10, 145, "Hitsound (Player):", loudness);
    hitsoundOpponentStepper = page.addStepper(110, 145, "Hitsound (Opp.):", loudness);
    metronomeStepper = page.addStepper(210, 145, "Metronome:", loudness);

    const auto addTrack = [&](double x, const char* label, double volume, Ref<KelvoUICheckBox>& muteBox) {
        muteBox = page.addCheckBox(x, 220, "Mute", 60, [this](bool) { updateAudioVolume(); });
        return page.addStepper(x, 195, label, {0.1, volume, 0, 1, 1},
                               [this](double) { updateAudioVolume(); });
    };
    instVolumeStepper = addTrack(10, "Inst. Volume:", 0.6, instMuteCheckBox);
    playerVolumeStepper = addTrack(110, "Main Vocals:", 1, playerMuteCheckBox);
    opponentVolumeStepper = addTrack(210, "Opp. Vocals:", 1, opponentMuteCheckBox);
}
