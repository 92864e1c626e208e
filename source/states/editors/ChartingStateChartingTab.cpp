// The "Charting" tab: how the editor plays and scrolls. Nothing here changes the chart.
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "backend/ui/KelvoUISlider.h"
#include "flixel/text/FlxText.h"
#include "flixel/util/FlxSave.h"
#include "states/editors/ChartingState.h"
#include "states/editors/content/addLabelled.h"

void ChartingState::addChartingTab() {
    const Ref<FlxSpriteGroup> page = mainBox->getTab("Charting")->menu;
    const Ref<ChartingState> self = this;
    const auto note = make<FlxText>(10, 10, 280, "Any options here won't actually affect gameplay!");
    note->set_alignment(TextAlign::Center);
    page->add(note);

    const auto changeRate = [self](double rate) {
        self->playbackRate = rate;
        self->setPitch();
    };
    playbackSlider = make<KelvoUISlider>(50, 35, changeRate, 1, 0.1, 5, 200);
    playbackSlider->set_label("Playback Rate");
    page->add(playbackSlider);

    const auto addOption = [&](double x, const char* label, const char* key) {
        const auto box = make<KelvoUICheckBox>(x, 95, label, 100);
        const Record& saved = chartEditorSave->data;
        box->set_checked(saved[key].toBool());
        box->onClick = [box = box.get(), saved, key] { saved.set(key, box->checked()); };
        page->add(box);
        return box;
    };
    mouseSnapCheckBox = addOption(10, "Mouse Scroll Snap", "mouseScrollSnap");
    ignoreProgressCheckBox = addOption(160, "Ignore Progress Warnings", "ignoreProgressWarns");

    const auto addVolume = [&](double x, double y, const char* label, double step, double value) {
        return addLabelled(*page, label, make<KelvoUINumericStepper>(x, y, step, value, 0, 1, 1));
    };
    hitsoundPlayerStepper = addVolume(10, 145, "Hitsound (Player):", 0.2, 0);
    hitsoundOpponentStepper = addVolume(110, 145, "Hitsound (Opp.):", 0.2, 0);
    metronomeStepper = addVolume(210, 145, "Metronome:", 0.2, 0);

    const auto apply = bound(this, &ChartingState::updateAudioVolume);
    const auto addTrack = [&](double x, const char* label, double value, Ref<KelvoUICheckBox>& muteBox) {
        const auto stepper = addVolume(x, 195, label, 0.1, value);
        stepper->onValueChange = apply;
        muteBox = make<KelvoUICheckBox>(x, 220, "Mute", 60, apply);
        page->add(muteBox);
        return stepper;
    };
    instVolumeStepper = addTrack(10, "Inst. Volume:", 0.6, instMuteCheckBox);
    playerVolumeStepper = addTrack(110, "Main Vocals:", 1, playerMuteCheckBox);
    opponentVolumeStepper = addTrack(210, "Opp. Vocals:", 1, opponentMuteCheckBox);
}
