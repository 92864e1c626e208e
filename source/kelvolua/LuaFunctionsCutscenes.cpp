// Lua functions for dialogue and videos.
#include "backend/Mods.h"
#include "backend/Paths.h"
#include "backend/RecordFile.h"
#include "backend/Song.h"
#include "core/Files.h"
#include "flixel/util/FlxColor.h"
#include "kelvolua/LuaFunctions.h"
#include "kelvolua/TambloLua.h"
#include "objects/VideoSprite.h"
#include "states/PlayState.h"

namespace {
PlayState& song() { return *PlayState::instance; }

// Reports why a cutscene can't start, and continues the song. Usually, the script has stopped the countdown
// until the cutscene ends, so without a cutscene the song would never begin.
bool continueAfterError(const std::string& error) {
    TambloLua::luaError(error);
    song().continueSoon();
    return false;
}

bool startDialogue(const std::string& name, const std::optional<std::string>& music) {
    const std::string folder = Paths::formatToSongPath(Song::loadedSongName.value_or(""));
    const std::string key = "data/" + folder + "/" + name + ".json", path = Paths::getPath(key);
    TambloLua::luaTrace("startDialogue: Trying to load dialogue: " + path);
    if (!Files::exists(path))
        return continueAfterError("startDialogue: Dialogue file not found: " + Mods::inCurrent(key));

    Record dialogue;
    try {
        dialogue = requireRecord(path);
    } catch (const std::exception& error) {
        return continueAfterError("startDialogue: " + std::string(error.what()));
    }
    const List<Value> lines = dialogue["dialogue"].to<List<Value>>();
    if (!lines || lines.empty())
        return continueAfterError("startDialogue: Your dialogue file is badly formatted!");
    song().startDialogue(dialogue, music);
    TambloLua::luaTrace("startDialogue: Successfully loaded dialogue", false, false, FlxColor::GREEN);
    return true;
}

// Removes the running video from the screen. With `finishes`, the song goes on as if the video had ended.
// Returns false if no video is running.
bool dropVideo(bool finishes) {
    // Cleared first, because the video's finishCallback may start the next video.
    const Ref<VideoSprite> video = std::exchange(song().videoCutscene, nullptr);
    if (!video || video->isDestroyed()) return false;
    if (!finishes) video->finishCallback = nullptr;
    song().remove(video);
    video->destroy();
    return true;
}

bool startVideo(const std::string& name, bool canSkip) {
    if (!Files::exists(Paths::video(name)))
        return continueAfterError("startVideo: Video file not found: " + name);
    dropVideo(false);
    song().videoCutscene = song().startVideo(name, false, canSkip);
    return true;
}

bool removeVideo() {
    if (dropVideo(true)) return true;
    TambloLua::luaError("removeVideo: No video is playing!");
    return false;
}
}

void LuaFunctions::addCutscenes() {
    add("startDialogue", &startDialogue);
    add("startVideo", &startVideo, {true});
    add("removeVideo", &removeVideo);
}
