#include "kelvolua/TextFunctions.h"

#include "backend/CoolUtil.h"
#include "backend/MusicBeatState.h"
#include "backend/Paths.h"
#include "core/Unicode.h"
#include "flixel/text/FlxText.h"
#include "flixel/util/FlxColor.h"
#include "kelvolua/LuaFunctions.h"
#include "kelvolua/LuaUtils.h"
#include "kelvolua/TambloLua.h"
#include "states/PlayState.h"

namespace {
Ref<FlxText> find(const std::string& name, const std::string& function) {
    const Ref<FlxText> text = LuaUtils::findObject(name).to<Ref<FlxText>>();
    if (!text) TambloLua::luaError(function + ": Object " + name + " doesn't exist!");
    return text;
}

void makeLuaText(const std::string& tag, const std::string& content, double width, double x, double y) {
    std::string key = tag;
    std::erase(key, '.');
    LuaUtils::destroyObject(key);
    const auto text = make<FlxText>(x, y, width, content, 16);
    text->setFormat(Paths::font("vcr.ttf"), 16, FlxColor::WHITE, TextAlign::Center,
                    FlxTextBorderStyle::Outline, FlxColor::BLACK);
    if (PlayState::instance) text->set_cameras({PlayState::instance->camHUD});
    text->scrollFactor.set();
    text->set_borderSize(2);
    MusicBeatState::getVariables().set(key, text);
}

Ref<FlxText> tagged(const std::string& tag) {
    return MusicBeatState::getVariables().get(tag).to<Ref<FlxText>>();
}

void addLuaText(const std::string& tag) {
    if (const Ref<FlxText> text = tagged(tag))
        LuaUtils::getTargetInstance()->add(text);
    else
        TambloLua::luaError("addLuaText: Object " + tag + " doesn't exist!");
}

void removeLuaText(const std::string& tag, bool destroy) {
    const Ref<FlxText> text = tagged(tag);
    if (!text) return;
    LuaUtils::getTargetInstance()->remove(text, true);
    if (!destroy) return;
    text->destroy();
    MusicBeatState::getVariables().remove(tag);
}

void setAlignment(FlxText& text, const std::string& alignment) {
    const std::string word = lowerCase(CoolUtil::trim(alignment));
    text.set_alignment(word == "right"     ? TextAlign::Right
                       : word == "center"  ? TextAlign::Center
                       : word == "justify" ? TextAlign::Justify
                                           : TextAlign::Left);
}

bool setTextBorder(const std::string& name, double size, const std::string& color, const std::string& style) {
    const Ref<FlxText> text = find(name, "setTextBorder");
    if (!text) return false;
    CoolUtil::setTextBorderFromString(text, size > 0 ? style : "none");
    if (size > 0) text->set_borderSize(size);
    text->set_borderColor(CoolUtil::colorFromString(color));
    return true;
}

// Adds a Lua function that changes one property of a text. It returns false if there is no such text.
template<class T>
void addSetter(const char* name, void (*set)(FlxText&, const T&), std::vector<Value> defaults = {}) {
    const auto change = [name, set](const std::string& text, const T& value) {
        const Ref<FlxText> found = find(text, name);
        if (found) set(*found, value);
        return bool(found);
    };
    LuaFunctions::add(name, Function<bool(std::string, T)>(change), std::move(defaults));
}

// Adds a Lua function that reads one property of a text. It returns `otherwise` if there is no such text.
void addGetter(const char* name, Value (*get)(const FlxText&), const Value& otherwise = {}) {
    LuaFunctions::add(name, Function<Value(std::string)>([=](const std::string& text) {
                          const Ref<FlxText> found = find(text, name);
                          return found ? get(*found) : otherwise;
                      }));
}
}

void TextFunctions::addLuaFunctions() {
    using Text = std::string;
    LuaFunctions::add("makeLuaText", &makeLuaText);
    addSetter<Text>("setTextString", [](FlxText& text, const Text& content) { text.set_text(content); });
    addSetter<int>("setTextSize", [](FlxText& text, const int& size) { text.set_size(size); });
    addSetter<double>("setTextWidth", [](FlxText& text, const double& width) { text.set_fieldWidth(width); });
    addSetter<double>("setTextHeight",
                      [](FlxText& text, const double& height) { text.set_fieldHeight(height); });
    addSetter<bool>("setTextAutoSize", [](FlxText& text, const bool& isAuto) { text.set_autoSize(isAuto); });
    LuaFunctions::add("setTextBorder", &setTextBorder, {"outline"});
    addSetter<Text>("setTextColor", [](FlxText& text, const Text& color) {
        text.set_color(CoolUtil::colorFromString(color));
    });
    addSetter<Text>("setTextFont", [](FlxText& text, const Text& font) { text.set_font(Paths::font(font)); });
    addSetter<bool>("setTextItalic", [](FlxText& text, const bool& italic) { text.set_italic(italic); });
    addSetter<Text>("setTextAlignment", &setAlignment);
    addGetter("getTextString", [](const FlxText& text) { return Value(text.get_text()); });
    addGetter(
        "getTextSize", [](const FlxText& text) { return Value(text.size()); }, -1);
    addGetter("getTextFont", [](const FlxText& text) { return Value(text.font()); });
    addGetter(
        "getTextWidth", [](const FlxText& text) { return Value(text.fieldWidth()); }, 0);
    LuaFunctions::add("addLuaText", &addLuaText);
    LuaFunctions::add("removeLuaText", &removeLuaText, {true});
}
