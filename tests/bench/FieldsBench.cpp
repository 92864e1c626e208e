#include "WholeGame.h"

#include "backend/ui/KelvoUIDropDownMenu.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "lime/system/Clipboard.h"
#include "openfl/display/Stage.h"
#include "openfl/events/KeyboardEvent.h"

#include <benchmark/benchmark.h>

namespace {
template<class T, class... A> Ref<T> show(A... arguments) {
    startGame();
    const auto widget = make<T>(50, 50, arguments...);
    enter<MusicBeatState>()->add(widget);
    FlxG::game->frame(frameTime);
    return widget;
}

void press(int keyCode, int charCode = 0, bool control = false) {
    FlxG::stage->dispatchEvent(make<KeyboardEvent>("keyDown", charCode, keyCode, control));
}

List<std::string> entries() {
    const List<std::string> list;
    for (int i = 0; i < 2000; ++i) list.push("Entry number " + std::to_string(i));
    return list;
}

void fill(benchmark::State& state) {
    const auto menu = show<KelvoUIDropDownMenu>();
    const List<std::string> list = entries();
    const std::size_t objects = Object::count();
    for (auto _ : state) {
        menu->set_list(list);
        menu->set_selectedLabel("Entry number 1999");
    }
    Object::sweep();
    state.counters["new objects"] = double(Object::count()) - double(objects);
}
BENCHMARK(fill)->Name("filling a list of 2,000 entries")->Iterations(1000)->Unit(benchmark::kMicrosecond);

void open(benchmark::State& state) {
    const auto menu = show<KelvoUIDropDownMenu>(entries());
    for (auto _ : state) {
        menu->showDropDown();
        menu->showDropDown(false);
    }
}
BENCHMARK(open)->Name("opening and closing it")->Unit(benchmark::kMicrosecond);

void typeIntoList(benchmark::State& state) {
    const auto menu = show<KelvoUIDropDownMenu>(entries());
    KelvoUIInputText::set_focusOn(menu);
    press(FlxKey::END);
    for (auto _ : state) {
        press(FlxKey::BACKSPACE);
        press(FlxKey::ZERO, '0');
    }
}
BENCHMARK(typeIntoList)->Name("two keys in it")->Unit(benchmark::kMicrosecond);

void typeIntoField(benchmark::State& state) {
    const auto field = show<KelvoUIInputText>(200, "A title as long as titles are");
    KelvoUIInputText::set_focusOn(field);
    press(FlxKey::END);
    for (auto _ : state) {
        press(FlxKey::A, 'a');
        press(FlxKey::BACKSPACE);
    }
}
BENCHMARK(typeIntoField)->Name("two keys in a text field")->Unit(benchmark::kMicrosecond);

void paste(benchmark::State& state) {
    const auto field = show<KelvoUIInputText>(200);
    KelvoUIInputText::set_focusOn(field);
    Clipboard::set_text(std::string(100000, 'x'));
    for (auto _ : state) {
        press(FlxKey::V, 0, true);
        field->set_text("");
    }
}
BENCHMARK(paste)->Name("pasting 100,000 letters")->Unit(benchmark::kMillisecond);
}
