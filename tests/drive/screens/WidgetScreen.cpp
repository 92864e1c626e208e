#include "WidgetScreen.h"

#include "backend/ui/KelvoUIInputText.h"
#include "core/Json.h"
#include "flixel/FlxG.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "openfl/display/Stage.h"
#include "openfl/events/KeyboardEvent.h"

const Class& WidgetScreen::classTable() {
    static const Class& table = define<WidgetScreen, MusicBeatState>("tests.WidgetScreen")
                                    .constructor<std::string>()
                                    .field("widgets", &WidgetScreen::widgets)
                                    .field("events", &WidgetScreen::events)
                                    .field("shortcuts", &WidgetScreen::shortcuts)
                                    .field("destroysSenders", &WidgetScreen::destroysSenders)
                                    .method("sendKey", &WidgetScreen::sendKey, {0, false})
                                    .method("UIEvent", &WidgetScreen::UIEvent);
    return table;
}

void WidgetScreen::init(const std::string& widgets) { description_ = widgets; }

void WidgetScreen::create() {
    MusicBeatState::create();
    set_bgColor(int(0xFF404860));
    for (const Value& widget : parseJson(description_).to<List<Value>>()) {
        const auto parts = widget.to<List<Value>>();
        const std::vector<Value> arguments(parts.begin() + 1, parts.end());
        widgets.push(Class::resolve(parts[0].toText())->create(arguments).to<Ref<FlxBasic>>());
        add(widgets.back());
    }
}

void WidgetScreen::update(double elapsed) {
    MusicBeatState::update(elapsed);
    if (!KelvoUIInputText::focusOn() && FlxG::keys->justPressed(FlxKey::ANY)) ++shortcuts;
}

void WidgetScreen::sendKey(int keyCode, int charCode, bool shift) {
    FlxG::stage->dispatchEvent(make<KeyboardEvent>("keyDown", charCode, keyCode, false, false, shift));
}

void WidgetScreen::UIEvent(const std::string& id, Ref<FlxBasic> sender) {
    events.push(id + " " + std::to_string(widgets.indexOf(sender)));
    if (destroysSenders) sender->destroy();
}
