// The "View" menu.
#include "backend/Conductor.h"
#include "backend/CoolUtil.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUIButton.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "backend/ui/KelvoUIRadioGroup.h"
#include "core/Unicode.h"
#include "flixel/text/FlxText.h"
#include "flixel/util/FlxAxes.h"
#include "flixel/util/FlxSave.h"
#include "flixel/util/FlxStringUtil.h"
#include "objects/StrumNote.h"
#include "states/editors/ChartingState.h"
#include "states/editors/content/BasePrompt.h"
#include "states/editors/content/WaveformSprite.h"

#include <memory>

// The first four entries have empty labels because updateGridVisibility writes them from the
// current flags. The buttons are picked out by position below, so a new or moved entry has to keep
// those indices in step.
void ChartingState::addViewTab() {
    using Me = ChartingState;
    const List<Ref<KelvoUIButton>> entries =
        addMenu("View", {{"", &Me::toggle<&Me::showPreviousSection>},
                         {"", &Me::toggle<&Me::showNextSection>},
                         {"", &Me::toggle<&Me::showNoteTypeLabels>, true},
                         {"", &Me::toggleVortex, true},
                         {"Waveform...", &Me::openWaveformSettings, true},
                         {"Go to...", &Me::openGoTo},
                         {"Theme...", &Me::openThemes, true},
                         {"Reset UI Boxes", &Me::resetBoxes}});
    showLastGridButton = entries[0];
    showNextGridButton = entries[1];
    noteTypeLabelsButton = entries[2];
    vortexEditorButton = entries[3];

    const Record& saved = chartEditorSave->data;
    waveformEnabled = saved["waveformEnabled"].toBool();
    if (saved.has("waveformTarget")) waveformTarget = saved["waveformTarget"].toText();
    waveformSprite->set_color(CoolUtil::colorFromString(waveformColor()));
}

// Takes the flag as a template argument, so that each instance is a plain method without
// parameters, as the menu entries need.
template<bool ChartingState::*isOn> void ChartingState::toggle() {
    this->*isOn = !(this->*isOn);
    updateGridVisibility();
}

void ChartingState::toggleVortex() {
    // Stores the negated value because the flag itself flips in the next call: from false, true is
    // saved and then vortexEnabled becomes true.
    chartEditorSave->data.set("vortex", !vortexEnabled);
    toggle<&ChartingState::vortexEnabled>();
}

void ChartingState::updateGridVisibility() {
    const auto name = [](const Ref<KelvoUIButton>& button, bool isShown, const char* what) {
        // Names what a click will do, so a visible section reads Hide; the vortex label below
        // gives the current state instead.
        button->set_label((isShown ? "  Hide " : "  Show ") + std::string(what));
    };
    name(showLastGridButton, showPreviousSection, "Last Section");
    name(showNextGridButton, showNextSection, "Next Section");
    name(noteTypeLabelsButton, showNoteTypeLabels, "Note Labels");
    vortexEditorButton->set_label(vortexEnabled ? "  Vortex Editor ON" : "  Vortex Editor OFF");
    MetaNote::noteTypeTexts.forEach([this](const Value&, const Value& label) {
        label.to<Ref<FlxText>>()->set_visible(showNoteTypeLabels);
    });
    showVortex();
    loadSection();
}

void ChartingState::showVortex() {
    vortexIndicator->set_visible(vortexEnabled);
    strumLineNotes->set_active(vortexEnabled);
    strumLineNotes->set_visible(vortexEnabled);
    EventMetaNote::textGap = 10 + (vortexEnabled ? GRID_SIZE : 0); // leaves room for vortexIndicator
    strumLineNotes->each<StrumNote>([](StrumNote& receptor) {
        // Returns the receptors to rest and clears their timers, so that none keeps an animation
        // from before the switch.
        receptor.playAnim("static");
        receptor.resetAnim = 0;
    });
}

// Returns the colour as hexadecimal digits.
std::string ChartingState::waveformColor() const {
    const Record& saved = chartEditorSave->data;
    // Blue, until a colour has been saved.
    return saved.has("waveformColor") ? saved["waveformColor"].toText() : "0000FF";
}

// Each control writes its choice to the save and applies it at once, so the prompt needs no button
// to confirm.
void ChartingState::openWaveformSettings() {
    const auto addContent = [this](const Ref<BasePrompt>& prompt) {
        const Record saved = chartEditorSave->data;
        prompt->addCloseButton();
        PageBuilder page = prompt->addPage(40, 80);
        const auto turnOn = [=, this](bool isOn) {
            waveformEnabled = isOn;
            saved.set("waveformEnabled", isOn);
            updateWaveform();
        };
        page.addCheckBox(0, 0, "Enabled", 60, turnOn)->set_checked(waveformEnabled);

        // The order matches the radio labels below, because the checked index is looked up here: 1
        // is Main Vocals and gives voc.
        static const List<std::string> tracks{"inst", "voc", "opp"};
        const auto track = page.add(make<KelvoUIRadioGroup>(
            120, 0, List<std::string>{"Instrumental", "Main Vocals", "Opponent Vocals"}));
        track->set_checked(int(tracks.indexOf(waveformTarget)));
        // The group stores this handler, so it captures a bare pointer; a Ref to the group would
        // keep the group alive through itself.
        track->onClick = [=, this, group = track.get()] {
            waveformTarget = tracks[group->checked()];
            saved.set("waveformTarget", waveformTarget);
            updateWaveform();
        };

        const auto color = page.add(make<KelvoUIInputText>(0, 50, 60, waveformColor(), 10), "Color (Hex):");
        color->set_maxLength(6);
        color->set_filterMode(4);
        color->set_forceCase(1);
        color->onChange = [=, this](const std::string&, const std::string& digits) {
            saved.set("waveformColor", digits);
            waveformSprite->set_color(CoolUtil::colorFromString(digits));
        };
    };
    openSubState(make<BasePrompt>(320, 200, "Waveform Settings", addContent));
}

// The two fields and the text show one time, kept in milliseconds. A change goes through choose,
// which stores the time and refreshes all three, and Go To then uses the stored value.
void ChartingState::openGoTo() {
    const auto addContent = [this](const Ref<BasePrompt>& prompt) {
        PageBuilder page = prompt->addPage(100, 90);
        // Stops just short of the end: a song of 120000 ms allows up to 119.99 seconds.
        const auto seconds =
            page.addStepper(0, 0, "Time (in seconds):", {1, 0, 0, songLength() / 1000 - 0.01, 2, 80});
        const auto section = page.addStepper(160, 0, "Section:", {1, 0, 0, double(lastSection())});
        const auto timeText = make<FlxText>(0, prompt->bg->y() + 125, 230, "", 16);
        timeText->set_alignment(TextAlign::Center);
        timeText->screenCenter(FlxAxes::X);
        prompt->add(timeText);

        // Shared, because choose and go outlive this function and have to see the same value.
        const auto chosen = std::make_shared<double>();
        const auto choose = [=, this](double time) {
            *chosen = time;
            seconds->set_value(time / 1000);
            section->set_value(sectionAt(time));
            timeText->set_text(FlxStringUtil::formatTime(time / 1000, true) + " / " +
                               FlxStringUtil::formatTime(songLength() / 1000, true));
        };
        // Shows the current position. The handlers are set afterwards, so this first call can't
        // trigger them.
        choose(Conductor::songPosition);
        seconds->onValueChange = [=, field = seconds.get()] { choose(field->value() * 1000); };
        section->onValueChange = [=, this, field = section.get()] {
            // The tiny addition places the time inside the section, so that rounding can't make
            // sectionAt give the one before. A section that starts at 2000 ms gives 2000.000001.
            choose(cachedSectionTimes[int(field->value())] + 0.000001);
        };
        const auto go = [=, this, box = prompt.get()] {
            setSongPosition(*chosen);
            loadSection(sectionAt(*chosen));
            box->close();
        };
        const double bottom = prompt->bg->y() + 155;
        prompt->addButton("Go To", -60, go)->set_y(bottom);
        prompt->addButton("Cancel", 60, [box = prompt.get()] { box->close(); })->set_y(bottom);
    };
    openSubState(make<BasePrompt>(420, 200, "Go to Time/Section:", addContent));
}

void ChartingState::openThemes() {
    const auto addContent = [this](const Ref<BasePrompt>& prompt) {
        prompt->addCloseButton();
        // Four buttons 120 apart, centred on the prompt: -180, -60, 60 and 180. The label in lower
        // case is passed on as the theme's name.
        for (double distance = -180; const std::string name : {"Light", "Dark", "Default", "Kadra"}) {
            prompt->addButton(name, distance, [=, this] { changeTheme(lowerCase(name)); });
            distance += 120;
        }
    };
    openSubState(make<BasePrompt>(500, 160, "Chart Editor Theme", addContent));
}

void ChartingState::resetBoxes() {
    mainBox->setPosition(mainBoxPosition.x, mainBoxPosition.y);
    infoBox->setPosition(infoBoxPosition.x, infoBoxPosition.y);
    // No box was dragged, so the drop event is sent by hand.
    UIEvent(KelvoUIBox::DROP_EVENT, nullptr);
}
