// What the functions for scripts have in common: objects found by name or path, and the words that stand for
// eases, cameras, blend modes and the like.
//
// A name is looked up among the tags of the screen first, at every step of a path, then among the members of
// the object. "game", "instance" and "this" are the gameplay screen.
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

    // Objects. With `allowMaps` a step may also go into a map.
    static Value getObjectDirectly(const std::string& name, bool allowMaps = false);
    // What a whole path such as "boyfriend.scale" leads to.
    static Value findObject(const std::string& path);
    static Ref<FlxSprite> findSprite(const std::string& path);
    // Follows the parts of a path, but for the last one unless told otherwise.
    static Value getPropertyLoop(const List<std::string>& parts, bool getProperty = true,
                                 bool allowMaps = false);
    static Value getVarInArray(const Value& object, const std::string& member, bool allowMaps = false);
    static Value setVarInArray(const Value& object, const std::string& member, const Value& value,
                               bool allowMaps = false);
    // The same for paths that start at an object, past all tags.
    static Value getGroupStuff(const Value& object, const std::string& path, bool allowMaps = false);
    static Value setGroupStuff(const Value& object, const std::string& path, const Value& value,
                               bool allowMaps = false);
    static bool isMap(const Value& value);
    static bool isOfTypes(const Value& value, const List<Value>& classes);

    // The screen that a script's objects belong to: the song, or the game over in front of it.
    static Ref<FlxState> getTargetInstance();
    // The one that has this member: the game over knows little of the song.
    static Value screenWith(const std::string& member);
    // The one of the three groups of characters that is drawn first; null when none is drawn.
    static Ref<FlxSpriteGroup> getLowestCharacterGroup();
    // Above everything, else behind the characters; a dead player's screen shows only what lies in front.
    static void addToScreen(const Ref<FlxBasic>& object, bool inFront);
    // Takes a tagged sprite off the screen and forgets it.
    static void destroyObject(const std::string& tag);
    // A tag as it is stored for tweens, timers and sounds.
    static std::string formatVariable(const std::string& tag);

    // Tweens and timers.
    static Value tweenPrepare(const std::optional<std::string>& tag, const std::string& path);
    static void cancelTween(const std::string& tag);
    static void cancelTimer(const std::string& tag);
    // The options of a tween, from a table of a script: `type`, `ease`, `startDelay`, `loopDelay` and names
    // of functions.
    static Record getLuaTween(const Value& options);

    // Words. An unknown one stands for the plainest choice.
    static Function<double(double)> getTweenEaseByString(const std::string& name = "");
    static FlxTweenType getTweenTypeByString(const std::string& name = "");
    static BlendMode blendModeFromString(const std::string& name);
    static Ref<FlxCamera> cameraFromString(const std::string& name);
    static std::string typeToString(int type); // a Lua type's code
    static std::string getBuildTarget();

    // Sprites.
    // From a list, or a text such as "0, 1, 2"; without any it is the first frame.
    static List<int> indicesOf(const Value& indices);
    static bool addAnimByIndices(const std::string& object, const std::string& name,
                                 const std::optional<std::string>& prefix, const Value& indices = {},
                                 double framerate = 24, bool loop = false);
    // Plays a new animation when the sprite has none yet.
    static void playFirst(const Ref<FlxSprite>& sprite, const std::string& name);
    static void loadFrames(const Ref<FlxSprite>& sprite, const std::string& image, const std::string& type);

    // The mod in whose folder a script's path lies.
    static std::optional<std::string> modOf(std::string_view path);
    // A setting of a mod as the player has chosen it, else as the mod's "data/settings.json" has it.
    static Value getModSetting(const std::string& key, const std::string& modName);
};
