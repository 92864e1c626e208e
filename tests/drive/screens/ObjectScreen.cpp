#include "ObjectScreen.h"

#include "core/Json.h"

const Class& ObjectScreen::classTable() {
    static const Class& table = define<ObjectScreen, MusicBeatState>("tests.ObjectScreen")
                                    .constructor<std::string, std::string>({"[]"})
                                    .field("object", &ObjectScreen::object);
    return table;
}

void ObjectScreen::init(const std::string& className, const std::string& arguments) {
    className_ = className;
    arguments_ = arguments;
}

void ObjectScreen::create() {
    MusicBeatState::create();
    set_bgColor(int(0xFF404860));
    const auto arguments = parseJson(arguments_).to<List<Value>>();
    const std::vector<Value> given(arguments.begin(), arguments.end());
    object = Class::resolve(className_)->create(given).to<Ref<FlxBasic>>();
    add(object);
}
