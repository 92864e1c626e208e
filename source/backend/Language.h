// The texts of the screens, with their numbers filled in.
#pragma once

#include "core/core.h"

#include <functional>

class LuaState;

class Language {
public:
    static const Class& classTable();
    static std::string defaultLangName;

    // The text, or the key without one; "{1}", "{2}" and so on become the values.
    static std::string getPhrase(const std::string& key, const std::optional<std::string>& defaultPhrase = {},
                                 const List<Value>& values = nullptr);
    static std::string getFileTranslation(const std::string& key) { return key; }
    static void reloadPhrases();
    static void addLuaCallbacks(const Ref<LuaState>& lua);

    // Reads the letters of the bitmap font; set by who draws them.
    static inline std::function<void()> reloadLetters;
};
