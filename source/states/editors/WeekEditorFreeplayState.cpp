#include "states/editors/WeekEditorFreeplayState.h"

#include "backend/Controls.h"
#include "backend/WeekData.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUINumericStepper.h"
#include "backend/ui/MenuSounds.h"
#include "core/Numbers.h"
#include "core/Split.h"
#include "flixel/FlxG.h"
#include "flixel/math/FlxMath.h"
#include "lime/system/Clipboard.h"
#include "objects/Alphabet.h"
#include "objects/MenuRows.h"
#include "states/editors/WeekEditorState.h"
#include "states/editors/content/PageBuilder.h"
#include "states/editors/content/addPanel.h"

#include <algorithm>
#include <cmath>
#include <set>

const Class& WeekEditorFreeplayState::classTable() {
    using Me = WeekEditorFreeplayState;
    static const Class& table = define<Me, MusicBeatState>("states.editors.WeekEditorFreeplayState")
                                    .constructor<Record>({nullptr})
                                    .field("weekFile", &Me::weekFile)
                                    .field("bg", &Me::bg)
                                    .field("grpSongs", &Me::grpSongs)
                                    .field("iconArray", &Me::iconArray)
                                    .field("curSelected", &Me::curSelected)
                                    .field("UI_box", &Me::UI_box)
                                    .field("outputTxt", &Me::outputTxt)
                                    .field("bgColorStepperR", &Me::bgColorStepperR)
                                    .field("bgColorStepperG", &Me::bgColorStepperG)
                                    .field("bgColorStepperB", &Me::bgColorStepperB)
                                    .field("iconInputText", &Me::iconInputText)
                                    .field("hideCheckbox", &Me::hideCheckbox)
                                    .method("UIEvent", &Me::UIEvent)
                                    .method("changeSelection", &Me::changeSelection, {0})
                                    .method("updateBG", &Me::updateBG);
    return table;
}

void WeekEditorFreeplayState::create() {
    bg = makeBackdrop();
    add(bg);
    grpSongs = make<FlxTypedGroup>();
    add(grpSongs);
    addEditorBox();
    addFooter(FlxG::height - 35, "Story Mode", [this] { switchState(make<WeekEditorState>(weekFile)); });
    WeekEditorPage::create();
}

void WeekEditorFreeplayState::addEditorBox() {
    UI_box = addPanel(*this, FlxG::width - 350, FlxG::height - 260, 250, 200, {"Freeplay"});
    addFreeplayUI();
    add(makeBox(0, FlxG::height - 50, FlxG::width, 50, FlxColor::BLACK, 0.6));
}

void WeekEditorFreeplayState::addFreeplayUI() {
    PageBuilder page(UI_box->getTab("Freeplay")->menu);
    songWidgets_ = page.add(make<FlxSpriteGroup>());
    PageBuilder song(songWidgets_);
    constexpr PageBuilder::Numbers channel{20, 255, 0, 255};
    bgColorStepperR = song.addStepper(10, 40, "Selected background Color R/G/B:", channel);
    bgColorStepperG = song.addStepper(80, 40, "", channel);
    bgColorStepperB = song.addStepper(150, 40, "", channel);
    song.addButton(10, 65, "Copy Color", [this] {
        const int color = bg->color();
        Clipboard::set_text(std::to_string(FlxColor::red(color)) + "," +
                            std::to_string(FlxColor::green(color)) + "," +
                            std::to_string(FlxColor::blue(color)));
    });
    song.addButton(140, 65, "Paste Color", [this] { pasteColor(); });
    iconInputText = song.addField(10, 110, "Selected icon:");
    hideCheckbox = page.addCheckBox(10, 140, "Hide Week from Freeplay?", 100, [this](bool isHidden) {
        weekFile.set("hideFreeplay", isHidden);
        work.markChanged();
    });
}

void WeekEditorFreeplayState::reloadAllShit() {
    grpSongs->clear();
    std::set<std::string> shown;
    for (const Ref<HealthIcon>& icon : iconArray) {
        shown.insert(icon->getCharacter());
        remove(icon, true);
        icon->destroy();
    }
    iconArray = {};
    // Free the old icons. Otherwise the icons of every loaded week would stay in memory.
    for (const std::string& icon : shown) HealthIcon::forgetPicture(icon);
    for (const Value& song : songs()) addRow(song);
    songWidgets_->set_active(!iconArray.empty());
    songWidgets_->set_alpha(iconArray.empty() ? 0.4 : 1);
    hideCheckbox->set_checked(weekFile["hideFreeplay"].toBool());
    scroll_ = curSelected = 0;
    changeSelection();
    scrollRows(grpSongs, iconArray, scroll_);
}

void WeekEditorFreeplayState::addRow(const Value& song) {
    constexpr double widest = 980;
    const List<Value> shown = WeekData::completeSong(song);
    const auto text = make<Alphabet>(90, 320, shown[0].toText(), true);
    text->narrowTo(widest);
    grpSongs->add(text);
    const auto icon = make<HealthIcon>(shown[1].asText());
    icon->sprTracker = text;
    iconArray.push(icon);
    insert(int(members.indexOf(grpSongs)) + 1, icon);
}

void WeekEditorFreeplayState::update(double elapsed) {
    scroll_ = curSelected + (scroll_ - curSelected) * std::exp(-9.6 * elapsed);
    scrollRows(grpSongs, iconArray, scroll_);
    WeekEditorPage::update(elapsed);
}

void WeekEditorFreeplayState::takeKeys() {
    if (controls()->UI_UP_P()) changeSelection(-1);
    if (controls()->UI_DOWN_P()) changeSelection(1);
    WeekEditorPage::takeKeys();
}

void WeekEditorFreeplayState::changeSelection(int change) {
    if (iconArray.empty()) return;
    playSound("scrollMenu", 0.4);
    curSelected = FlxMath::wrap(curSelected + change, 0, int(iconArray.size()) - 1);
    for (int i = 0; i < int(iconArray.size()); ++i) {
        const double alpha = i == curSelected ? 1 : 0.6;
        grpSongs->at<Alphabet>(i)->set_alpha(alpha);
        iconArray[i]->set_alpha(alpha);
    }
    const List<Value> song = WeekData::completeSong(songs()[curSelected]);
    iconInputText->set_text(song[1].asText());
    const auto color = song[2].to<List<double>>();
    bgColorStepperR->set_value(color[0]);
    bgColorStepperG->set_value(color[1]);
    bgColorStepperB->set_value(color[2]);
    updateBG();
}

// Gives the background the colour that is set in the steppers.
void WeekEditorFreeplayState::updateBG() {
    bg->set_color(FlxColor::fromRGB(int(bgColorStepperR->value()), int(bgColorStepperG->value()),
                                    int(bgColorStepperB->value())));
}

void WeekEditorFreeplayState::UIEvent(const std::string&, const Ref<Object>& sender) {
    if (sender == iconInputText) {
        edit(1, iconInputText->text());
        iconArray[curSelected]->changeIcon(iconInputText->text());
    } else if (sender.as<KelvoUINumericStepper>()) {
        applyColor();
    }
}

void WeekEditorFreeplayState::applyColor() {
    updateBG();
    const int color = bg->color();
    edit(2, List<int>{FlxColor::red(color), FlxColor::green(color), FlxColor::blue(color)});
}

void WeekEditorFreeplayState::edit(int member, const Value& value) {
    auto song = songs()[curSelected].to<List<Value>>();
    if (!song) songs().set(curSelected, song = List<Value>());
    song.set(member, value);
    work.markChanged();
}

void WeekEditorFreeplayState::pasteColor() {
    List<int> channels;
    for (const std::string& number : split(Clipboard::text(), ","))
        channels.push(std::abs(std::clamp(parseInt(number).value_or(0), -255, 255)));
    if (channels.size() < 3) return;
    bgColorStepperR->set_value(channels[0]);
    bgColorStepperG->set_value(channels[1]);
    bgColorStepperB->set_value(channels[2]);
    applyColor();
}
