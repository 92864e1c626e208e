// A character who dances and sings on the stage. The file is "characters/" + name + ".json".
#pragma once

#include "backend/KeptRecord.h"
#include "flixel/FlxSprite.h"

class FlxText;
class KelvoFlxAnimate;

class Character : public FlxSprite {
public:
    static const Class& classTable();
    static std::string DEFAULT_CHARACTER; // used if a character's file is missing
    void init(double x, double y, const std::string& character = DEFAULT_CHARACTER, bool isPlayer = false);
    // For editors: loads the character from a record, which may not be saved yet.
    void init(const Record& file, const std::string& character, bool isPlayer);

    // The offset of each animation: a list of x and y. hasAnimation() only knows the animations in this map.
    Map animOffsets;
    bool debugMode = false; // for editors: stops dancing and timed animations
    Map extraData;
    bool isPlayer = false;
    std::string curCharacter = DEFAULT_CHARACTER;

    // Times in seconds.
    double holdTimer = 0; // since the last note was sung
    double heyTimer = 0;  // until a "hey" or "cheer" animation ends
    // The current animation must not be interrupted by dancing. Set this after playAnim(), which resets it.
    bool specialAnim = false;
    // Notes of the character "speaker", which trigger its animations.
    List<Value> animationNotes;
    // Doesn't dance to the beat. While `boyfriend` is stunned, the player can't hit notes.
    bool stunned = false;
    double singDuration = 4; // how long a character holds its pose after a note, in steps
    std::string idleSuffix;
    bool danceIdle = false; // dances with "danceLeft" and "danceRight" instead of "idle"
    bool skipDance = false;

    // Values from the character file.
    std::optional<std::string> healthIcon = "face";
    List<Value> animationsArray;
    List<double> positionArray{0, 0}, cameraPosition{0, 0};
    List<int> healthColorArray{255, 0, 0};
    std::string vocalsFile, imageFile;
    double jsonScale = 1;
    bool noAntialiasing = false, originalFlipX = false;
    std::optional<bool> editorIsPlayer;

    bool missingCharacter = false;
    Ref<FlxText> missingText;
    bool hasMissAnimations = false;

    void changeCharacter(const std::string& character);
    void loadCharacterFile(const Record& file);
    // Returns the content for the character file, with the current values.
    Record toRecord() const;
    // `entry` has the format of the "animations" in the file.
    void addAnimation(const Value& entry);
    void set_jsonScale(double scale);
    void addOffset(const std::string& name, double x = 0, double y = 0);
    void quickAnimAdd(const std::string& name, const std::string& prefix);
    bool hasAnimation(const std::string& name) const { return animOffsets && animOffsets.has(name); }

    void playAnim(const std::string& name, bool force = false, bool reversed = false, int frame = 0);
    std::string _lastPlayedAnimation;
    const std::string& getAnimationName() const { return _lastPlayedAnimation; }
    bool isAnimationNull() const;
    bool isAnimationFinished() const;
    void finishAnimation();
    bool animPaused() const;
    bool set_animPaused(bool paused);

    bool danced = false; // the next dance() plays "danceLeft"; if false, "danceRight"
    int danceEveryNumBeats = 2;
    bool settingCharacterUp = true; // until recalculateDanceIdle() has run for the first time
    void dance();
    // Call this after changing `idleSuffix`.
    void recalculateDanceIdle();

    // If the character's picture is an animation atlas, `atlas` is drawn in place of this sprite.
    bool isAnimateAtlas = false;
    Ref<KelvoFlxAnimate> atlas;
    std::string atlasProblem; // error message if `atlas` couldn't be loaded
    // Copies position, scale, colour and other values of this sprite to `atlas`.
    void copyAtlasValues();

    // Compares two `animationNotes` by time: -1, 0 or 1.
    int sortAnims(const Value& a, const Value& b) const;
    // Fills `animationNotes` from the chart of the character "speaker".
    void loadMappedAnims();

    void update(double elapsed) override;
    void draw() override;
    void destroy() override;

private:
    Record fileMembers() const;
    void loadArt(const Record& file);
    void loadAtlas(const std::string& image);
    void endTimedAnimations(double elapsed);
    void shoot();
    void updateHoldTimer(double elapsed);

    KeptRecord file_;
};
