// Returns the texts that screens show, with values filled in. The game has no translations, so a key only
// matters if there is no default phrase.
#pragma once

#include "core/core.h"

#include <functional>

class LuaState;

class Language {
public:
    static const Class& classTable();
    static std::string defaultLangName;

    // Returns the default phrase, or the key if there is none. "{1}", "{2}" and so on are replaced by the
    // values.
    static std::string getPhrase(const std::string& key, const std::optional<std::string>& defaultPhrase = {},
                                 const List<Value>& values = nullptr);
    static std::string getFileTranslation(const std::string& key) { return key; }
    static void reloadPhrases();
    static void addLuaCallbacks(const Ref<LuaState>& lua);

    // Reloads the letters of the bitmap font. Set at startup, because this folder can't include the class
    // AlphaCharacter.
    static inline std::function<void()> reloadLetters;
};
