// Somebody who dances and sings on the stage, as "characters/" + name + ".json" describes him.
#pragma once

#include "backend/KeptRecord.h"
#include "flixel/FlxSprite.h"

class FlxText;
class KelvoFlxAnimate;

class Character : public FlxSprite {
public:
    static const Class& classTable();
    static std::string DEFAULT_CHARACTER; // stands in for whoever has no file
    void init(double x, double y, const std::string& character = DEFAULT_CHARACTER, bool isPlayer = false);
    // For an editor: as the record says, which need not be in a file yet.
    void init(const Record& file, const std::string& character, bool isPlayer);

    Map animOffsets;        // x and y by animation; those listed here exist
    bool debugMode = false; // in an editor: no dance, no timing
    Map extraData;
    bool isPlayer = false;
    std::string curCharacter = DEFAULT_CHARACTER;

    // In seconds.
    double holdTimer = 0; // how long it has been singing
    double heyTimer = 0;  // what is left of a timed special animation
    // One that dancing doesn't interrupt. playAnim() takes it back, so set it afterwards.
    bool specialAnim = false;
    List<Value> animationNotes; // of the speaker: notes that play its animations
    bool stunned = false;
    double singDuration = 4; // in steps
    std::string idleSuffix;
    bool danceIdle = false; // to the left and to the right
    bool skipDance = false;

    // What the file says.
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
    // What the file is to say now.
    Record toRecord() const;
    // As the file lists them.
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

    bool danced = false;
    int danceEveryNumBeats = 2;
    bool settingCharacterUp = true; // until it has first chosen how to dance
    void dance();
    // After a change of `idleSuffix`.
    void recalculateDanceIdle();

    // Drawn by a figure of many pieces, which follows this sprite.
    bool isAnimateAtlas = false;
    Ref<KelvoFlxAnimate> atlas;
    std::string atlasProblem; // why it couldn't be loaded
    void copyAtlasValues();

    int sortAnims(const Value& a, const Value& b) const;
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
    void sing(double elapsed);

    KeptRecord file_;
};
