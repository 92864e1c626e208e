/*
 * Measures how long the character editor takes for single actions on a character with many
 * animations. measureAll() registers one benchmark per action, and each of them goes through
 * measureEditor(), which opens the editor, measures and leaves it again. The files come from
 * LargeCharacters, a temporary folder that becomes the current folder in the meantime, since the
 * game looks up its files from there. The old folder is restored at the end, so that the next
 * benchmark starts from the same place.
 */
#include "WholeGame.h"

#include "core/Files.h"
#include "display/Image.h"
#include "display/WindowDrawing.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "objects/Character.h"
#include "states/editors/CharacterEditorState.h"
#include "states/editors/content/KelvoJsonPrinter.h"

#include <benchmark/benchmark.h>

#include <cstdlib>

namespace fs = std::filesystem;

namespace {
// 4096 / 90 gives 45 frames per row. The 40 * 50 = 2000 frames therefore need 45 rows, or 4050
// pixels, and just fit on the sheet.
constexpr int animations = 40, framesEach = 50, sheetSize = 4096, side = 90, perRow = sheetSize / side;

// A mod with large characters, in a temporary folder that also has links to the game's own files.
struct LargeCharacters {
    LargeCharacters();
    ~LargeCharacters() { fs::remove_all(folder); }
    fs::path folder;
};

LargeCharacters::LargeCharacters() {
    std::string path = fs::temp_directory_path() / "characters-XXXXXX";
    // mkdtemp() writes the final name over the X's, so it needs a string that can be changed.
    folder = mkdtemp(path.data());
    // "tweaks" gets no link, because a real folder of that name is made below; through a link, the
    // files would land in the game's own folder.
    for (const auto& entry : fs::directory_iterator(fs::current_path()))
        if (entry.path().filename() != "tweaks") fs::create_symlink(entry, folder / entry.path().filename());
    const std::string images = folder / "tweaks/images/", characters = folder / "tweaks/characters/";

    Image sheet{sheetSize, sheetSize, {}};
    sheet.pixels.assign(std::size_t(sheetSize) * sheetSize, 0xFF208040);
    fs::create_directories(images);
    fs::create_directories(characters);
    savePng(sheet, images + "large.png");
    std::string frames = "<TextureAtlas imagePath=\"large.png\">\n";
    List<Value> entries;
    for (int i = 0; i < animations; ++i) {
        const std::string name = "pose" + std::to_string(i) + "-";
        for (int frame = 0; frame < framesEach; ++frame) {
            const int place = i * framesEach + frame;
            // Adding 10000 and dropping the first digit pads the number: frame 7 becomes "0007".
            // Place 50 is column 5 of row 1, so x is 450 and y is 90.
            frames += "<SubTexture name=\"" + name + std::to_string(10000 + frame).substr(1) + "\" x=\"" +
                      std::to_string(place % perRow * side) + "\" y=\"" +
                      std::to_string(place / perRow * side) + "\" width=\"90\" height=\"90\"/>\n";
        }
        const Record entry = CharacterEditorState::newAnim("animation" + std::to_string(i), name);
        entries.push(entry);
    }
    Files::write(images + "large.xml", frames + "</TextureAtlas>");
    for (int i = 0; i < 500; ++i)
        Files::write(characters + "large" + std::to_string(i) + ".json",
                     KelvoJsonPrinter::print(Record{
                         {"image", "large"}, {"scale", 1}, {"animations", entries}, {"flip_x", false}}));
}

void measureEditor(benchmark::State& state, void (*work)(CharacterEditorState&)) {
    startGame();
    // Made once and shared by the benchmarks, then deleted when the program ends. It has to be
    // made before the current folder changes, because it links what it finds there.
    static const LargeCharacters mod;
    const fs::path game = fs::current_path();
    fs::current_path(mod.folder);
    skipWindowDrawing(true);
    measure(state, enter<CharacterEditorState>(std::string("large0"), false), work);
    enter<MusicBeatState>(); // leaves the editor, which needs the characters' folder
    fs::current_path(game);
}

void measureAll() {
    const auto add = [](const char* name, void (*work)(CharacterEditorState&)) {
        // With manual time, the result is the time reported for each iteration, not that of the
        // whole loop.
        benchmark::RegisterBenchmark((std::string("character of 40 animations: ") + name).c_str(),
                                     [work](benchmark::State& state) { measureEditor(state, work); })
            ->UseManualTime()
            ->Unit(benchmark::kMicrosecond);
    };
    add("frame", [](CharacterEditorState&) { FlxG::game->frame(frameTime); });
    add("frame with a held arrow", [](CharacterEditorState& editor) {
        FlxG::keys->states.press(FlxKey::LEFT);
        // Set before each frame, so that each one is measured as if the key had been held for a
        // while.
        editor.holdingArrowsTime = 1;
        FlxG::game->frame(frameTime);
        FlxG::keys->states.release(FlxKey::LEFT);
    });
    add("adding an animation", [](CharacterEditorState& editor) { editor.addOrUpdateAnimation(); });
    add("a step of scale", [](CharacterEditorState& editor) {
        // Switches between two values, so that each run really changes the scale.
        editor.character->set_jsonScale(editor.character->jsonScale == 1 ? 2 : 1);
        editor.updatePointerPos(false);
    });
    add("a ghost", [](CharacterEditorState& editor) { editor.makeGhost(); });
    add("another character", [](CharacterEditorState& editor) {
        editor.addCharacter(editor._char == "large1" ? "large2" : "large1");
    });
    add("the list of 500", [](CharacterEditorState& editor) { editor.reloadCharacterDropDown(); });
    add("reading the picture again", [](CharacterEditorState& editor) { editor.reloadCharacterImage(); });
}
// The comma operator makes this a variable whose initialisation registers the benchmarks before
// main() runs.
const bool isRegistered = (measureAll(), true);
}
