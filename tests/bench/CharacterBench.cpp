#include "WholeGame.h"

#include "core/Files.h"
#include "display/Image.h"
#include "display/Unseen.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "objects/Character.h"
#include "states/editors/CharacterEditorState.h"
#include "states/editors/content/KelvoJsonPrinter.h"

#include <benchmark/benchmark.h>

namespace {
constexpr int animations = 40, framesEach = 50, sheetSize = 4096, side = 90, perRow = sheetSize / side;

// A mod of large characters in a folder that shows the game's own beside it.
void enterFolder() {
    namespace fs = std::filesystem;
    std::string folder = fs::temp_directory_path() / "characters-XXXXXX";
    const fs::path game = fs::current_path(), here = mkdtemp(folder.data());
    for (const auto& entry : fs::directory_iterator(game))
        if (entry.path().filename() != "tweaks") fs::create_symlink(entry, here / entry.path().filename());
    fs::current_path(here);
    static const struct Cleaner {
        fs::path folder;
        ~Cleaner() { fs::remove_all(folder); }
    } cleaner{here};

    Image sheet{sheetSize, sheetSize, {}};
    sheet.pixels.assign(std::size_t(sheetSize) * sheetSize, 0xFF208040);
    fs::create_directories("tweaks/images");
    fs::create_directories("tweaks/characters");
    savePng(sheet, "tweaks/images/large.png");
    std::string frames = "<TextureAtlas imagePath=\"large.png\">\n";
    List<Value> entries;
    for (int i = 0; i < animations; ++i) {
        const std::string name = "pose" + std::to_string(i) + "-";
        for (int frame = 0; frame < framesEach; ++frame) {
            const int place = i * framesEach + frame;
            frames += "<SubTexture name=\"" + name + std::to_string(10000 + frame).substr(1) + "\" x=\"" +
                      std::to_string(place % perRow * side) + "\" y=\"" +
                      std::to_string(place / perRow * side) + "\" width=\"90\" height=\"90\"/>\n";
        }
        const Record entry = CharacterEditorState::newAnim("animation" + std::to_string(i), name);
        entries.push(entry);
    }
    Files::write("tweaks/images/large.xml", frames + "</TextureAtlas>");
    for (int i = 0; i < 500; ++i)
        Files::write("tweaks/characters/large" + std::to_string(i) + ".json",
                     KelvoJsonPrinter::print(Record{
                         {"image", "large"}, {"scale", 1}, {"animations", entries}, {"flip_x", false}}));
}

Ref<CharacterEditorState> openEditor() {
    startGame();
    static const bool done = (enterFolder(), true);
    (void)done;
    setWindowUnseen(true);
    return enter<CharacterEditorState>(std::string("large0"), false);
}

void measureAll() {
    const auto add = [](const char* name, void (*work)(CharacterEditorState&)) {
        benchmark::RegisterBenchmark((std::string("character of 40 animations: ") + name).c_str(),
                                     [work](benchmark::State& state) { measure(state, openEditor(), work); })
            ->UseManualTime()
            ->Unit(benchmark::kMicrosecond);
    };
    add("frame", [](CharacterEditorState&) { FlxG::game->frame(frameTime); });
    add("frame with a held arrow", [](CharacterEditorState& editor) {
        FlxG::keys->states.press(FlxKey::LEFT);
        editor.holdingArrowsTime = 1;
        FlxG::game->frame(frameTime);
        FlxG::keys->states.release(FlxKey::LEFT);
    });
    add("adding an animation", [](CharacterEditorState& editor) { editor.addOrUpdateAnimation(); });
    add("a step of scale", [](CharacterEditorState& editor) {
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
const bool isRegistered = (measureAll(), true);
}
