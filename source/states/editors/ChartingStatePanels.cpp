// The frame around the panels, and what they tell and are told.
#include "backend/CoolUtil.h"
#include "backend/CurrentSong.h"
#include "backend/Paths.h"
#include "backend/RecordFile.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUIButton.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "backend/ui/KelvoUIInputText.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "backend/ui/Label.h"
#include "backend/ui/MenuSounds.h"
#include "core/Log.h"
#include "flixel/FlxG.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/text/FlxText.h"
#include "flixel/util/FlxColor.h"
#include "flixel/util/FlxSave.h"
#include "objects/NoteSkin.h"
#include "states/editors/ChartingState.h"

#include <limits>

namespace {
struct Theme {
    const char* name;
    std::uint32_t background;
    std::uint32_t grid[2], otherGrids[2];
};
constexpr Theme themes[] = {
    {"default", 0xFF303030, {0xFFDFDFDF, 0xFFBFBFBF}, {0xFF5F5F5F, 0xFF4A4A4A}},
    {"light", 0xFFA0A0A0, {0xFFDFDFDF, 0xFFBFBFBF}, {0xFF5F5F5F, 0xFF4A4A4A}},
    {"dark", 0xFF222222, {0xFF3F3F3F, 0xFF2F2F2F}, {0xFF1F1F1F, 0xFF111111}},
    {"kadra", 0xFF673AB7, {0xFFD0D0D0, 0xFFAFAFAF}, {0xFF595959, 0xFF464646}},
};
}

void ChartingState::createPanels() {
    const auto addBox = [this](double x, double y, int width, int height, const List<std::string>& tabs) {
        const auto box = make<KelvoUIBox>(x, y, width, height, tabs);
        box->scrollFactor.set(0, 0);
        box->set_cameras({camUI});
        add(box);
        return box;
    };
    const NumberPair info = savedPlace("infoBoxPosition", infoBoxPosition);
    infoBox = addBox(info.x, info.y, 220, 220, {"Information"});
    infoText = makeLabel(12, 15, 0, "", 14);
    infoBox->getTab("Information")->menu->add(infoText);
    const NumberPair main = savedPlace("mainBoxPosition", mainBoxPosition);
    mainBox = addBox(main.x, main.y, 300, 280, {"Charting", "Data", "Events", "Note", "Section", "Song"});
    mainBox->set_selectedName("Song");
    upperBox = addBox(40, 40, 330, 300, {"File", "Edit", "View"});
    upperBox->set_isMinimized(true);
    upperBox->minimizeOnFocusLost = true;
    upperBox->canMove = false;
    upperBox->bg->set_visible(false);
    addChartingTab();
    addFileTab();
}

// Of a box, as it was left.
NumberPair ChartingState::savedPlace(const char* key, NumberPair otherwise) const {
    const Value place = chartEditorSave->data[key];
    return place.isList() && place.to<List<Value>>().size() > 1 ? NumberPair::from(place) : otherwise;
}

void ChartingState::UIEvent(const std::string& id, Ref<Object> sender) {
    if (id == KelvoUIBox::CLICK_EVENT || id == KelvoUIButton::CLICK_EVENT ||
        id == KelvoUIDropDownMenu::CLICK_EVENT)
        ignoreClickForThisFrame = true;
    if (id == KelvoUIBox::DROP_EVENT) {
        chartEditorSave->data.set("mainBoxPosition", List<double>{mainBox->x(), mainBox->y()});
        chartEditorSave->data.set("infoBoxPosition", List<double>{infoBox->x(), infoBox->y()});
    }
    if (sender != upperBox || (id != KelvoUIBox::CLICK_EVENT && id != KelvoUIBox::MINIMIZE_EVENT)) return;
    if (id == KelvoUIBox::MINIMIZE_EVENT) upperBox->bg->set_visible(!upperBox->isMinimized());
    updateUpperBoxBg();
}

// Under the open menu.
void ChartingState::updateUpperBoxBg() {
    const Ref<KelvoUITab> tab = upperBox->selectedTab();
    if (!tab) return;
    const double width = upperBox->width() / double(upperBox->tabs.size());
    upperBox->bg->set_x(upperBox->x() + width * upperBox->selectedIndex());
    upperBox->bg->setGraphicSize(tab->menu->width(), tab->menu->height() + 21);
    upperBox->bg->updateHitbox();
}

void ChartingState::showOutput(const std::string& message, bool isError) {
    trace(message);
    outputTxt->set_text(message);
    outputTxt->set_y(FlxG::height - outputTxt->height() - 30);
    outputTxt->set_color(isError ? FlxColor::RED : FlxColor::WHITE);
    outputAlpha = 4; // seconds, the last of them fading
    playSound(isError ? "cancelMenu" : "scrollMenu", 0.6);
}

void ChartingState::showProblems() {
    const std::string problems = findProblems();
    if (std::exchange(shownProblems_, problems) != problems && !problems.empty()) showOutput(problems, true);
}

std::string ChartingState::findProblems() const {
    const Chart chart = CurrentSong::chart();
    std::string lines;
    const auto add = [&](const std::string& line) { lines += (lines.empty() ? "" : "\n") + line; };
    const auto addFile = [&](const std::string& file) { add("Missing file: " + file); };
    if (!FlxG::sound->music)
        addFile("songs/" + Paths::formatToSongPath(chart.song()) + "/Inst." + Paths::SOUND_EXT);
    if (const std::string skin = chart.arrowSkin(); !skin.empty() && !NoteSkin::exists(skin))
        addFile("images/" + skin + ".png");
    for (const char* head : {"iconP1", "iconP2"}) {
        const std::string icon = characterData[head].toText();
        const auto exists = [](const std::string& name) {
            return Paths::fileExists("images/icons/" + name + ".png", "IMAGE");
        };
        if (!exists(icon) && !exists("icon-" + icon)) addFile("images/icons/" + icon + ".png");
    }
    if (const std::size_t count = unshownNotes_.size() + unshownEvents_.size())
        add(std::to_string(count) + " notes or events can't be shown. They stay in the chart.");
    constexpr double forever = std::numeric_limits<double>::infinity();
    if (const std::size_t count = notesBetween(songLength(), forever).size())
        add(std::to_string(count) + " notes lie past the end of the music.");
    return lines;
}

void ChartingState::changeTheme(const std::string& name, bool save) {
    theme = name;
    chartEditorSave->data.set("theme", name);
    if (save) chartEditorSave->flush();
    const auto found = std::ranges::find(themes, name, &Theme::name);
    const Theme& colors = found == std::end(themes) ? themes[0] : *found;
    bg->set_color(int(colors.background));
    gridColors = {int(colors.grid[0]), int(colors.grid[1])};
    gridColorsOther = {int(colors.otherGrids[0]), int(colors.otherGrids[1])};
    if (gridBg) gridBg->loadGrid(gridColors[0], gridColors[1]);
    for (const Ref<ChartingGridSprite>& grid : {prevGridBg, nextGridBg})
        if (grid) grid->loadGrid(gridColorsOther[0], gridColorsOther[1]);
}

void ChartingState::updateGridVisibility() {
    MetaNote::noteTypeTexts.forEach([this](const Value&, const Value& label) {
        label.to<Ref<FlxText>>()->set_visible(showNoteTypeLabels);
    });
    loadSection();
}

void ChartingState::set_curQuant(int quant) {
    curQuant_ = quant;
    updateVortexColor();
}

void ChartingState::updateVortexColor() {
    const std::ptrdiff_t index = std::max<std::ptrdiff_t>(0, quantizations.indexOf(curQuant_));
    vortexIndicator->set_color(quantColors[std::min(index, std::ptrdiff_t(quantColors.size()) - 1)]);
}

void ChartingState::updateJsonData() {
    const Chart chart = CurrentSong::chart();
    for (const auto& [side, character] : {std::pair("1", chart.player1()), {"2", chart.player2()}}) {
        const Record file = readRecord(Paths::getPath("characters/" + character + ".json"));
        const Value icon = file ? file["healthicon"] : Value(), voice = file ? file["vocals_file"] : Value();
        characterData.set(std::string("iconP") + side, icon.isNull() ? Value("face") : icon);
        characterData.set(std::string("vocalsP") + side, voice.to<std::string>());
    }
}

void ChartingState::updateHeads(bool ignoreCheck) {
    const Section section = getCurChartSection();
    const auto shown = std::pair(curSec, section.gfSection());
    if (std::exchange(headsShown_, shown) == shown && !ignoreCheck) return;
    const Ref<HealthIcon> singing = icons[section.mustHitSection() ? 0 : 1];
    for (const Ref<HealthIcon>& head : icons)
        head->changeIcon(head == singing && section.gfSection()
                             ? "gf"
                             : characterData["iconP" + std::to_string(head->ID)].toText());
    mustHitIndicator->set_x(singing->x() + singing->width() / 2);
}

List<Value> ChartingState::newNote(double time, int lane) const {
    const List<Value> entry{time, lane, 0};
    const int chosen = noteTypeDropDown ? noteTypeDropDown->selectedIndex() : 0;
    if (const std::string type = CoolUtil::trim(noteTypes[chosen]); !type.empty()) entry.push(type);
    return entry;
}

List<Value> ChartingState::newEvent(double time) const {
    const List<Value> actions, action{"", "", ""};
    if (eventDropDown) {
        action.set(0, eventsList[std::max(0, eventDropDown->selectedIndex())][0]);
        action.set(1, value1InputText->text());
        action.set(2, value2InputText->text());
    }
    actions.push(action);
    return {time, actions};
}

// The "Section" and "Note" tabs follow the current section.
void ChartingState::showSection() {
    const Section section = getCurChartSection();
    if (mustHitCheckBox) {
        mustHitCheckBox->set_checked(section.mustHitSection());
        gfSectionCheckBox->set_checked(section.gfSection());
        altAnimSectionCheckBox->set_checked(section.altAnim());
        changeBpmCheckBox->set_checked(section.data["changeBPM"].toBool());
        changeBpmStepper->set_value(cachedSectionBPMs[curSec]);
        beatsPerSecStepper->set_value(section.beats());
    }
    if (strumTimeStepper) {
        strumTimeStepper->step = stepCrochet(curSec);
        susLengthStepper->step = stepCrochet(curSec) / 2;
        susLengthStepper->set_max(susLengthStepper->step * 128);
        susLengthStepper->set_min(selectedNotes.size() > 1 ? -susLengthStepper->max() : 0);
    }
}

void ChartingState::onSelectNote() {
    forceDataUpdate = true;
    if (selectedNotes.empty() || !strumTimeStepper) return;
    const Ref<MetaNote> first = selectedNotes[0];
    const bool isOne = selectedNotes.size() == 1;
    strumTimeStepper->set_value(first->strumTime);
    susLengthStepper->set_min(isOne ? 0 : -susLengthStepper->max());
    susLengthStepper->set_value(isOne ? first->sustainLength : 0);
    susLengthLastVal = susLengthStepper->value();
    if (isOne && !first->isEvent)
        noteTypeDropDown->set_selectedIndex(
            std::max(0, int(noteTypes.indexOf(first->noteType().value_or("")))));
    else if (!isOne)
        noteTypeDropDown->set_selectedLabel("");
}
