#include "WholeGame.h"

#include "backend/ui/KelvoUIRadioGroup.h"
#include "core/Files.h"
#include "display/WindowDrawing.h"
#include "states/editors/StageEditorState.h"
#include "states/editors/content/KelvoJsonPrinter.h"

#include <benchmark/benchmark.h>

namespace {
constexpr int count = 300;

// Opens the editor with as many objects as a large stage has.
Ref<StageEditorState> openEditor() {
    startGame();
    skipWindowDrawing(true);
    List<Value> objects;
    for (int i = 0; i < count; ++i)
        objects.push(Record{{"type", i % 3 ? "sprite" : "square"},
                            {"name", "object" + std::to_string(i)},
                            {"image", "stage_light"},
                            {"x", i * 5},
                            {"y", i * 2},
                            {"scale", List<double>(i % 3 ? 0.5 : 50., 0.5)},
                            {"filters", 3}});
    const auto editor =
        enter<StageEditorState>(std::string("stage"), Record{{"objects", objects}, {"defaultZoom", 0.5}});
    editor->spriteListRadioGroup->set_checked(count / 2);
    editor->updateSelectedUI();
    return editor;
}

void measureAll() {
    const auto add = [](const char* name, void (*work)(StageEditorState&)) {
        benchmark::RegisterBenchmark((std::string("stage of 300 objects: ") + name).c_str(),
                                     [work](benchmark::State& state) { measure(state, openEditor(), work); })
            ->UseManualTime()
            ->Unit(benchmark::kMicrosecond);
    };
    add("frame", [](StageEditorState&) { FlxG::game->frame(frameTime); });
    add("selecting", [](StageEditorState& editor) {
        editor.spriteListRadioGroup->set_checked((editor.spriteListRadioGroup->checked() + 1) % count);
        editor.updateSelectedUI();
    });
    add("sorting", [](StageEditorState& editor) {
        editor.moveEntry(1);
        editor.moveEntry(-1);
    });
    add("renaming", [](StageEditorState& editor) {
        editor.rename("a");
        editor.rename("b");
    });
    add("duplicating and deleting", [](StageEditorState& editor) {
        editor.duplicate();
        editor.deleteSelected();
    });
    add("loading", [](StageEditorState& editor) {
        static const std::string path = [&] {
            editor.saveObjectsToJson();
            Files::write("/tmp/bench-stage.json", KelvoJsonPrinter::print(editor.stageJson));
            return "/tmp/bench-stage.json";
        }();
        editor.loadStage("stage", path);
    });
    add("text of a save", [](StageEditorState& editor) {
        editor.saveObjectsToJson();
        benchmark::DoNotOptimize(KelvoJsonPrinter::print(editor.stageJson));
    });
}
const bool isRegistered = (measureAll(), true);
}
