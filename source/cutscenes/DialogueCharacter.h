// A portrait that talks in a dialogue.
#pragma once

#include "flixel/FlxSprite.h"

class DialogueCharacter final : public FlxSprite {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0, const std::optional<std::string>& character = {});

    static inline const std::string IDLE_POSTFIX = "-IDLE", DEFAULT_CHARACTER = "bf";
    static constexpr double DEFAULT_SCALE = 0.7;

    std::string curCharacter = DEFAULT_CHARACTER;
    Record jsonFile{nullptr};
    Map dialogueAnimations;          // the file's entries by expression
    double startingPos = 0;          // where it rests: x, for a centred one y
    bool isGhost = false;            // talks on and on, in the editor
    int skiptimer = 0, skipping = 0; // for scripts

    void reloadCharacterJson(const std::string& character);
    void reloadAnimations();
    // An unknown expression shows any one. Idle: the mouth is closed.
    void playAnim(const std::optional<std::string>& animName = {}, bool playIdle = false);
    bool animationIsLoop() const;

    // "left", "center" or "right".
    std::string position() const { return jsonFile ? jsonFile["dialogue_pos"].to<std::string>() : ""; }
};
