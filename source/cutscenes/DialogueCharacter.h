// The portrait of a speaker in a dialogue.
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
    Map dialogueAnimations;          // entries of the character file, by name of the expression
    double startingPos = 0;          // the position while speaking: y for centred portraits, x for others
    bool isGhost = false;            // loops the talking animations; only scripts set this
    int skiptimer = 0, skipping = 0; // not used by the game, only by scripts

    void reloadCharacterJson(const std::string& character);
    void reloadAnimations();
    // Plays a random expression if `animName` is unknown. With `playIdle`, the mouth stays closed.
    void playAnim(const std::optional<std::string>& animName = {}, bool playIdle = false);
    bool animationIsLoop() const;

    // The side of the screen: "left", "center" or "right".
    std::string position() const { return jsonFile ? jsonFile["dialogue_pos"].to<std::string>() : ""; }
};
