#include "backend/LoadedAssets.h"

#include "backend/ClientPrefs.h"
#include "core/Files.h"
#include "core/Log.h"
#include "flixel/FlxG.h"
#include "flixel/graphics/frames/FlxAtlasFrames.h"
#include "flixel/system/frontEnds/BitmapFrontEnd.h"
#include "openfl/media/Sound.h"
#include "openfl/system/System.h"
#include "openfl/utils/Assets.h"

#include <filesystem>
#include <unordered_set>

Map LoadedAssets::currentTrackedAssets, LoadedAssets::currentTrackedSounds;
List<std::string> LoadedAssets::localTrackedAssets;
List<std::string> LoadedAssets::dumpExclusions = {"assets/shared/music/freakyMenu.ogg"};
int LoadedAssets::timesForgotten = 0;

namespace {
// Where each tracked graphic came from. One that was made of a given bitmap has no place here until it is
// first asked for.
std::unordered_map<std::string, std::string>& origins() {
    static auto& origins = *new std::unordered_map<std::string, std::string>;
    return origins;
}
// Keys of graphics that were loaded for the next screen.
std::vector<std::string> preloaded;

std::unordered_set<std::string> wantedAssets() {
    std::unordered_set<std::string> wanted(LoadedAssets::localTrackedAssets.begin(),
                                           LoadedAssets::localTrackedAssets.end());
    wanted.insert(LoadedAssets::dumpExclusions.begin(), LoadedAssets::dumpExclusions.end());
    return wanted;
}

Ref<FlxGraphic> track(const Ref<BitmapData>& bitmap, const std::string& key, bool allowGPU) {
    if (allowGPU && ClientPrefs::data->cacheOnGPU && bitmap->readable()) {
        bitmap->texture();
        bitmap->disposeImage();
    }
    if (const auto old = FlxG::bitmap->get(key); old && old->bitmap() != bitmap) FlxG::bitmap->remove(old);
    const auto graphic = FlxGraphic::fromBitmapData(bitmap, false, key);
    graphic->persist = true;
    graphic->destroyOnNoUse = false;
    LoadedAssets::currentTrackedAssets.set(key, graphic);
    LoadedAssets::localTrackedAssets.push(key);
    return graphic;
}

void untrack(const std::string& key) {
    LoadedAssets::destroyGraphic(LoadedAssets::currentTrackedAssets[key].to<Ref<FlxGraphic>>());
    LoadedAssets::currentTrackedAssets.remove(key);
    origins().erase(key);
}
}

Ref<FlxGraphic> LoadedAssets::graphicFrom(const std::string& path, const std::string& key, bool allowGPU) {
    const auto known = currentTrackedAssets[key].to<Ref<FlxGraphic>>();
    // The same key may by now mean another file.
    if (!known || origins().emplace(key, path).first->second != path) return readGraphic(path, key, allowGPU);
    localTrackedAssets.push(key);
    return known;
}

Ref<FlxGraphic> LoadedAssets::readGraphic(const std::string& path, const std::string& key, bool allowGPU) {
    const auto bitmap = Files::exists(path) ? BitmapData::fromFile(path) : Assets::getBitmapData(path);
    if (!bitmap) {
        trace("oh no its returning null NOOOO (" + path + ")");
        return nullptr;
    }
    origins()[key] = path;
    return track(bitmap, key, allowGPU);
}

Ref<FlxGraphic> LoadedAssets::keepGraphic(const Ref<BitmapData>& bitmap, const std::string& key,
                                          bool allowGPU) {
    origins().erase(key);
    preloaded.push_back(key);
    return track(bitmap, key, allowGPU);
}

Ref<Sound> LoadedAssets::soundFrom(const std::string& path) {
    Ref<Sound> sound = currentTrackedSounds[path].to<Ref<Sound>>();
    if (!sound && Files::exists(path)) {
        sound = Sound::fromFile(path);
        if (sound) currentTrackedSounds.set(path, sound);
    }
    return sound;
}

Ref<FlxAtlasFrames> LoadedAssets::framesFrom(const Ref<FlxGraphic>& sheet, const std::string& description,
                                             FrameBuilder build) {
    struct Known {
        Weak<FlxAtlasFrames> frames;
        std::filesystem::file_time_type time;
    };
    static auto& known = *new std::unordered_map<std::string, Known>;

    if (!sheet) return nullptr;
    try {
        const auto file = Files::find(description);
        if (!file) throw Error("there is no such file");
        std::error_code error;
        const auto time = std::filesystem::last_write_time(*file, error);
        Known& kept = known[description];
        if (const auto frames = kept.frames.lock(); frames && frames->parent == sheet && kept.time == time)
            return frames;
        const auto frames = build(sheet, Files::readText(*file));
        kept = {frames, time};
        return frames;
    } catch (const std::exception& error) {
        trace("No frames from " + description + ": " + error.what());
        return nullptr;
    }
}

void LoadedAssets::forgetGraphics(const std::string& start) {
    ++timesForgotten;
    for (const Value& key : currentTrackedAssets.keys())
        if (key.asText().starts_with(start)) untrack(key.asText());
}

void LoadedAssets::forgetSoundFrom(const std::string& path) {
    ++timesForgotten;
    currentTrackedSounds.remove(path);
}

void LoadedAssets::excludeAsset(const std::string& key) {
    if (!dumpExclusions.contains(key)) dumpExclusions.push(key);
}

void LoadedAssets::destroyGraphic(const Ref<FlxGraphic>& graphic) { FlxG::bitmap->remove(graphic); }

void LoadedAssets::clearUnusedMemory() {
    const auto wanted = wantedAssets();
    for (const Value& key : currentTrackedAssets.keys())
        if (!wanted.contains(key.toText())) untrack(key.toText());
    System::gc();
}

void LoadedAssets::clearStoredMemory() {
    for (const std::string& key : FlxG::bitmap->keys())
        if (!currentTrackedAssets.has(key)) destroyGraphic(FlxG::bitmap->get(key));
    const auto wanted = wantedAssets();
    for (const Value& path : currentTrackedSounds.keys())
        if (!wanted.contains(path.toText())) currentTrackedSounds.remove(path);
    localTrackedAssets = List<std::string>(std::exchange(preloaded, {}));
    Assets::cache->clear("songs");
}
