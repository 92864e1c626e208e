// Helpers for the functions that scripts can call. They find objects by name or path, and convert words to
// eases, cameras, blend modes and the like.
//
// Each name in a path is first looked up among the tags of the screen, then among the members of the object
// before it. At the start of a path, "game", "instance" and "this" stand for the gameplay screen.
#pragma once

#include "core/core.h"
#include "display/BlendMode.h"
#include "flixel/tweens/FlxTweenType.h"

class FlxBasic;
class FlxCamera;
class FlxSprite;
class FlxSpriteGroup;
class FlxState;

struct LuaUtils {
    static const Class& classTable();

    // ---- Objects
    // In these functions, `allowMaps` means that a name in a path can also be a key of a map.

    // Like findObject(), but also finds tags that contain dots. "game" means the gameplay screen only if it
    // is the whole name, not if it begins a path such as "game.boyfriend".
    static Value getObjectDirectly(const std::string& name, bool allowMaps = false);
    // The object at a path such as "boyfriend.scale".
    static Value findObject(const std::string& path);
    static Ref<FlxSprite> findSprite(const std::string& path);
    // Returns the value at a path, whose names are in `parts`. With `getProperty`, the last name is left out,
    // so that the result is the object that has this property.
    static Value getPropertyLoop(const List<std::string>& parts, bool getProperty = true,
                                 bool allowMaps = false);
    // Read and write a path that starts at `object`. Tags are found, too.
    static Value getVarInArray(const Value& object, const std::string& member, bool allowMaps = false);
    static Value setVarInArray(const Value& object, const std::string& member, const Value& value,
                               bool allowMaps = false);
    // Like getVarInArray() and setVarInArray(), but the names are only members, never tags.
    static Value getGroupStuff(const Value& object, const std::string& path, bool allowMaps = false);
    static Value setGroupStuff(const Value& object, const std::string& path, const Value& value,
                               bool allowMaps = false);
    static bool isMap(const Value& value);
    static bool isOfTypes(const Value& value, const List<Value>& classes);

    // The screen to which scripts add objects: the song, or the game over screen while that is open.
    static Ref<FlxState> getTargetInstance();
    // Returns the game over screen if it is open and has this member, else the song's screen.
    static Value screenWith(const std::string& member);
    // The group of characters that is drawn behind the others. Null if none is on the screen.
    static Ref<FlxSpriteGroup> getLowestCharacterGroup();
    // Adds an object behind the characters, or with `inFront` in front of everything. After the player's
    // death, only objects in front are added.
    static void addToScreen(const Ref<FlxBasic>& object, bool inFront);
    // Removes the sprite with this tag from the screen and destroys it.
    static void destroyObject(const std::string& tag);
    // The tag as it is stored for tweens, timers and sounds: without dots, and with "_" in place of spaces.
    static std::string formatVariable(const std::string& tag);

    // ---- Tweens and timers
    // Cancels the running tween with this tag, and returns the object at `path`. Like cancelTween(), finds a
    // tween of the Lua function startTween() only if its tag begins with "tween_".
    static Value tweenPrepare(const std::optional<std::string>& tag, const std::string& path);
    static void cancelTween(const std::string& tag);
    static void cancelTimer(const std::string& tag);
    // Converts the options that a script passes to startTween(): `type`, `ease`, `startDelay`, `loopDelay`,
    // and the names of functions in `onStart`, `onUpdate` and `onComplete`.
    static Record getLuaTween(const Value& options);

    // ---- Words
    // For an unknown word, these functions return the simplest choice, such as linear easing.
    static Function<double(double)> getTweenEaseByString(const std::string& name = "");
    static FlxTweenType getTweenTypeByString(const std::string& name = "");
    static BlendMode blendModeFromString(const std::string& name);
    static Ref<FlxCamera> cameraFromString(const std::string& name);
    static std::string typeToString(int type); // `type` is Lua's code for a type
    static std::string getBuildTarget();

    // ---- Sprites
    // Returns the frame numbers in a list, or in a text such as "0, 1, 2". Null means only 0.
    static List<int> indicesOf(const Value& indices);
    static bool addAnimByIndices(const std::string& object, const std::string& name,
                                 const std::optional<std::string>& prefix, const Value& indices = {},
                                 double framerate = 24, bool loop = false);
    // Plays a new animation if the sprite hasn't played any yet.
    static void playFirst(const Ref<FlxSprite>& sprite, const std::string& name);
    static void loadFrames(const Ref<FlxSprite>& sprite, const std::string& image, const std::string& type);

    // Returns the mod to which the script with this path belongs. Null if it belongs to no mod.
    static std::optional<std::string> modOf(std::string_view path);
    // The value of a mod's setting: the saved one, else the default in the mod's "data/settings.json".
    static Value getModSetting(const std::string& key, const std::string& modName);
};
