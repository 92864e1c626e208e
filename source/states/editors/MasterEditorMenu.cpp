/*
 * Lists the editors as rows above a bar with the current mod folder, and opens the row that is
 * accepted. Up and down move through the rows; left and right change the mod, which is written to
 * Mods::currentModDirectory at once and so holds for the editor that opens next. create builds the
 * rows from options and then calls both change methods with 0 to bring the screen in line with the
 * state. Leaving goes through leaveFor, whose flag stops key handling while the screen switches.
 */
#include "states/editors/MasterEditorMenu.h"

#include "backend/Controls.h"
#include "backend/CurrentSong.h"
#include "backend/DiscordClient.h"
#include "backend/Mods.h"
#include "backend/TweakFolders.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/Label.h"
#include "backend/ui/MenuSounds.h"
#include "core/Unicode.h"
#include "flixel/FlxG.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "flixel/math/FlxMath.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "objects/Alphabet.h"
#include "objects/Character.h"
#include "objects/MenuRows.h"
#include "states/FreeplayState.h"
#include "states/LoadingState.h"
#include "states/MainMenuState.h"
#include "states/editors/CharacterEditorState.h"
#include "states/editors/ChartingState.h"
#include "states/editors/NoteSplashEditorState.h"
#include "states/editors/StageEditorState.h"
#include "states/editors/WeekEditorState.h"

#include <algorithm>
#include <functional>

namespace {
struct Editor {
    std::string_view label;
    // A function, so that a screen is built when it is chosen and not when the table is.
    std::function<Ref<FlxState>()> open;
    bool loadsMuch; // opens through the loading screen
};

// The order gives the order of the rows. openEditor finds an entry by its label, so the labels
// have to differ.
const Editor editors[] = {
    {"Chart Editor", [] { return make<ChartingState>(); }, true},
    {"Character Editor", [] { return make<CharacterEditorState>(Character::DEFAULT_CHARACTER, false); },
     true},
    {"Stage Editor", [] { return make<StageEditorState>(); }, true},
    {"Week Editor", [] { return make<WeekEditorState>(); }, false},
    {"Note Splash Editor", [] { return make<NoteSplashEditorState>(); }, false},
};
}

const Class& MasterEditorMenu::classTable() {
    using Me = MasterEditorMenu;
    // The static reference makes the registration run once. The values in braces repeat the
    // default arguments of the header.
    static const Class& table = define<Me, MusicBeatState>("states.editors.MasterEditorMenu")
                                    .constructor<>()
                                    .field("options", &Me::options)
                                    .field("grpTexts", &Me::grpTexts)
                                    .field("directories", &Me::directories)
                                    .field("curSelected", &Me::curSelected)
                                    .field("curDirectory", &Me::curDirectory)
                                    .field("directoryTxt", &Me::directoryTxt)
                                    .method("changeSelection", &Me::changeSelection, {0})
                                    .method("changeDirectory", &Me::changeDirectory, {0});
    return table;
}

MasterEditorMenu::MasterEditorMenu() {
    for (const Editor& editor : editors) options.push(std::string(editor.label));
}

void MasterEditorMenu::create() {
    persistentUpdate = true; // take keys during the fade-in
    DiscordClient::changePresence("Editors Main Menu");
    add(makeBackdrop(int(0xFF353535)));

    grpTexts = make<FlxTypedGroup>();
    add(grpTexts);
    for (int i = 0; i < int(options.size()); ++i) {
        const auto row = make<Alphabet>(90, 320, options[i], true);
        row->isMenuItem = true;
        row->targetY = i;
        grpTexts->add(row);
        // Puts the row in place right away; this comes after targetY, which decides the place.
        row->snapToPosition();
    }

    constexpr int barHeight = 42;
    const double barY = FlxG::height - barHeight;
    add(makeBox(0, barY, FlxG::width, barHeight, FlxColor::BLACK, 0.6));
    directoryTxt = makeLabel(0, barY + 4, FlxG::width, "", 32, TextAlign::Center);
    add(directoryTxt);

    for (const std::string& folder : Mods::getModDirectories()) directories.push(folder);
    // The list starts with an empty entry, so the first mod has index 1. A current mod that isn't
    // found gives a negative index, which becomes 0, the entry for no mod; changeDirectory then
    // stores that choice.
    curDirectory = std::max(0, int(directories.indexOf(Mods::currentModDirectory)));
    changeDirectory();
    changeSelection();
    FlxG::mouse->set_visible(false);
    MusicBeatState::create();
}

void MasterEditorMenu::changeSelection(int change) {
    playSound("scrollMenu", 0.4);
    curSelected = selectRow(grpTexts, curSelected + change);
}

void MasterEditorMenu::changeDirectory(int change) {
    playSound("scrollMenu", 0.4);
    // Wraps around at both ends: with three entries, left from 0 gives -1 and so 2.
    curDirectory = FlxMath::wrap(curDirectory + change, 0, int(directories.size()) - 1);
    const std::string folder = directories[curDirectory];
    Mods::currentModDirectory = folder;
    // Choose the same mod in the main menu. Otherwise that menu would switch back to its own mod, and the
    // editors would write there on the next visit.
    if (change != 0 && !folder.empty()) {
        // Skipped for the call from create, which passes 0, and for the empty entry.
        MainMenuState::curTweakName = folder;
        MainMenuState::curTweakSelected = int(TweakFolders::list.indexOf(folder));
    }
    directoryTxt->set_text(upperCase(folder.empty() ? "< No Mod Directory Loaded >"
                                                    : "< Loaded Mod Directory: " + folder + " >"));
    constexpr int largest = 32, step = 4;
    // Starts again from the full size, since the name shown before may have shrunk the text. The
    // loop then tries 28, 24 and so on.
    directoryTxt->set_size(largest);
    while (directoryTxt->height() > largest + step) // make a long name fit on one line
        directoryTxt->set_size(directoryTxt->size() - step);
}

void MasterEditorMenu::update(double elapsed) {
    if (!isLeaving_) takeKeys();
    MusicBeatState::update(elapsed);
}

void MasterEditorMenu::takeKeys() {
    if (controls()->UI_UP_P()) changeSelection(-1);
    if (controls()->UI_DOWN_P()) changeSelection(1);
    if (controls()->UI_LEFT_P()) changeDirectory(-1);
    if (controls()->UI_RIGHT_P()) changeDirectory(1);
    // BACK wins if both keys come in one frame, so that a single screen is chosen.
    if (controls()->BACK())
        leaveFor(make<MainMenuState>());
    else if (controls()->ACCEPT())
        openEditor();
}

void MasterEditorMenu::openEditor() {
    const auto editor = std::ranges::find(editors, options[curSelected], &Editor::label);
    // options can be changed from outside, and a row without a matching editor just plays the
    // cancel sound and leaves the menu open.
    if (editor == std::end(editors)) return playSound("cancelMenu");
    const Ref<FlxState> screen = editor->open();
    // A song that is played from the editor doesn't belong to story mode.
    CurrentSong::begin(CurrentSong::storyDifficulty);
    leaveFor(editor->loadsMuch ? LoadingState::getNextState(screen) : screen);
    // Silences the menu music, if there is any, before the next screen takes over.
    if (FlxG::sound->music) FlxG::sound->music->set_volume(0);
    FreeplayState::destroyFreeplayVocals();
}

void MasterEditorMenu::leaveFor(const Ref<FlxState>& screen) {
    isLeaving_ = true;
    switchState(screen);
}
