#include "backend/Language.h"

#include "backend/LuaCallbacks.h"
#include "lua/LuaState.h"

std::string Language::defaultLangName = "English (US)";

const Class& Language::classTable() {
    static const Class& table = define<Language>("backend.Language")
                                    .statics("defaultLangName", &defaultLangName)
                                    .staticMethod("getPhrase", &getPhrase, {nullptr, nullptr})
                                    .staticMethod("getFileTranslation", &getFileTranslation)
                                    .staticMethod("reloadPhrases", &reloadPhrases)
                                    .staticMethod("addLuaCallbacks", &addLuaCallbacks);
    return table;
}

std::string Language::getPhrase(const std::string& key, const std::optional<std::string>& defaultPhrase,
                                const List<Value>& values) {
    std::string text = defaultPhrase.value_or(key);
    for (std::size_t i = 0; values && i < values.size(); ++i) {
        const std::string place = "{" + std::to_string(i + 1) + "}", value = values[i].toText();
        for (std::size_t at = 0; (at = text.find(place, at)) != text.npos; at += value.size())
            text.replace(at, place.size(), value);
    }
    return text;
}

void Language::reloadPhrases() {
    if (reloadLetters) reloadLetters();
}

void Language::addLuaCallbacks(const Ref<LuaState>& lua) {
    LuaCallbacks::add(
        *lua, "getTranslationPhrase",
        Function<std::string(std::string, std::optional<std::string>, List<Value>)>(&getPhrase));
    LuaCallbacks::add(*lua, "getFileTranslation", Function<std::string(std::string)>(&getFileTranslation));
}
