// What a song needs, and the work that loads it. Files are looked up on the main thread, which takes a few
// milliseconds; reading and decoding them happens beside it.
#include "states/LoadingState.h"

#include "backend/CoolUtil.h"
#include "backend/CurrentSong.h"
#include "backend/Mods.h"
#include "backend/Paths.h"
#include "backend/RecordFile.h"
#include "backend/Song.h"
#include "backend/StageData.h"
#include "core/Background.h"
#include "core/Files.h"
#include "core/Log.h"
#include "core/Split.h"
#include "flixel/graphics/FlxGraphic.h"
#include "objects/Note.h"
#include "objects/NoteSkin.h"
#include "objects/NoteSplash.h"
#include "openfl/display/BitmapData.h"
#include "openfl/media/Sound.h"
#include "sound/SoundData.h"

#include <unordered_set>

List<std::string> LoadingState::imagesToPrepare, LoadingState::soundsToPrepare, LoadingState::musicToPrepare,
    LoadingState::songsToPrepare;
bool LoadingState::dontPreloadDefaultVoices = false;

namespace {
// While it lives, assets are found as the next screen will find them.
class NextLevel {
public:
    NextLevel() : present_(Paths::currentLevel) {
        const std::string next = StageData::forceNextDirectory.value_or("");
        Paths::setCurrentLevel(next.empty() ? "shared" : next);
    }
    ~NextLevel() { Paths::currentLevel = present_; }
    NextLevel(const NextLevel&) = delete;

private:
    const Paths::Folder present_;
};

std::vector<std::string> partsOf(const std::string& text) {
    std::vector<std::string> parts;
    for (const std::string& part : split(text, ",")) parts.push_back(CoolUtil::trim(part));
    return parts;
}

bool isWanted(const Value& filters) {
    const int filter = filters.toInt();
    return filter < 0 || StageData::validateVisibility(filter);
}

// What an older run still brings is nobody's any more.
int newestRun = 0;

// `load` runs beside the main thread, `keep` gets what it found.
template<class Load, class Keep> void start(const std::string& what, Load load, Keep keep) {
    ++LoadingState::loadMax;
    background(load, [what, keep, run = newestRun](auto result) {
        if (run != newestRun) return;
        ++LoadingState::loaded;
        trace((result ? "finished preloading " : "ERROR! fail on preloading ") + what);
        if (result) keep(std::move(result));
    });
}

void startSound(const std::string& what, const std::string& key, const Paths::Folder& folder = {}) {
    const std::string path = Paths::getPath(key + "." + Paths::SOUND_EXT, "SOUND", folder);
    Paths::localTrackedAssets.push(path);
    if (Paths::currentTrackedSounds.has(path)) return;
    start(
        what, [path] { return SoundData::load(path); },
        [path](std::shared_ptr<const SoundData> data) {
            if (!Paths::currentTrackedSounds.has(path))
                Paths::currentTrackedSounds.set(path, Sound::fromData(std::move(data)));
        });
}

void startImage(const std::string& name) {
    const std::string key = "images/" + name + ".png";
    if (Paths::currentTrackedAssets.has(key)) {
        // Kept for the next screen, which finds it ready.
        if (const auto graphic = Paths::image(name)) Paths::cacheBitmap(key, {}, graphic->bitmap());
        return;
    }
    const std::string path = Paths::getPath(key, "IMAGE");
    const auto load = [path]() -> std::unique_ptr<Image> {
        try {
            return std::make_unique<Image>(loadImage(path));
        } catch (const std::exception& error) {
            trace(error.what());
            return nullptr;
        }
    };
    start("image " + name, load, [path, key](std::unique_ptr<Image> image) {
        LoadingState::requestedBitmaps.set(path, make<BitmapData>(std::move(*image)));
        LoadingState::originalBitmapKeys.set(path, key);
        LoadingState::checkLoaded();
    });
}
}

void LoadingState::prepareToSong() {
    imagesToPrepare = {};
    soundsToPrepare = {};
    musicToPrepare = {};
    songsToPrepare = {};
    initialThreadCompleted = false;

    const NextLevel level;
    const std::string folder = Paths::formatToSongPath(Song::loadedSongName.value_or(""));
    std::string stageName = CurrentSong::chart().stage();
    if (stageName.empty()) stageName = StageData::vanillaSongStage(folder);
    const Record stage = StageData::getStageFile(stageName);

    prepareSkins();
    prepareByFilter(readRecord(Paths::getPath("data/" + folder + "/preload.json")));
    prepareStage(stage);
    prepareSinging(stage, folder);
    clearInvalids();
    startThreads();
    initialThreadCompleted = true;
}

void LoadingState::prepareSkins() {
    std::string notes = CurrentSong::chart().arrowSkin();
    if (notes.size() <= 1) notes = Note::defaultNoteSkin;
    const std::string chosen = notes + NoteSkin::postfix();
    imagesToPrepare.push(Paths::fileExists("images/" + chosen + ".png", "IMAGE") ? chosen : notes);
    const std::string splashes = CurrentSong::chart().splashSkin();
    imagesToPrepare.push(splashes.empty() ? NoteSplash::DEFAULT_SKIN + NoteSplash::getSplashSkinPostfix()
                                          : splashes);
}

// Files with their load filters.
void LoadingState::prepareByFilter(const Value& files) {
    if (!files.isRecord()) return;
    files.to<Record>().forEach([](const std::string& name, const Value& filters) {
        if (!isWanted(filters)) return;
        const std::string file = CoolUtil::trim(name);
        for (const auto& [prefix, list] : {std::pair("images/", imagesToPrepare),
                                           {"sounds/", soundsToPrepare},
                                           {"music/", musicToPrepare}})
            if (file.starts_with(prefix)) list.push(file.substr(std::string_view(prefix).size()));
    });
}

void LoadingState::prepareStage(const Record& stage) {
    prepareByFilter(stage["preload"]);
    const auto objects = stage["objects"].to<List<Value>>();
    if (!objects) return;
    for (const Value& object : objects) {
        const std::string type = object.get("type").toText(), image = object.get("image").to<std::string>();
        if ((type == "sprite" || type == "animatedSprite") && !image.empty() &&
            isWanted(object.get("filters")) && !imagesToPrepare.contains(image))
            imagesToPrepare.push(image);
    }
}

// The characters, the song and its voices.
void LoadingState::prepareSinging(const Record& stage, const std::string& folder) {
    songsToPrepare.push(folder + "/Inst");
    const Chart chart = CurrentSong::chart();
    const std::string player = chart.player1(), opponent = chart.player2(), girlfriend = chart.gfVersion();
    std::optional<std::string> voices;
    if (chart.needsVoices()) voices = folder + "/Voices";

    dontPreloadDefaultVoices = false;
    preloadCharacter(player, voices);
    if (voices && !dontPreloadDefaultVoices) {
        const auto exists = [](const std::string& track) {
            return Paths::fileExists(track + ".ogg", "SOUND", false, "songs");
        };
        const std::string ofPlayer = *voices + "-Player", ofOpponent = *voices + "-Opponent";
        if (exists(ofPlayer) && exists(ofOpponent)) {
            songsToPrepare.push(ofPlayer);
            songsToPrepare.push(ofOpponent);
        } else if (exists(*voices)) {
            songsToPrepare.push(*voices);
        }
    }
    if (opponent != player) preloadCharacter(opponent, voices);
    if (!stage["hide_girlfriend"].toBool() && girlfriend != player && girlfriend != opponent)
        preloadCharacter(girlfriend);
}

void LoadingState::preloadCharacter(const std::string& character,
                                    const std::optional<std::string>& prefixVocals) {
    const Record file = readRecord(Paths::getPath("characters/" + character + ".json"));
    if (!file) return;
    const std::string image = CoolUtil::trim(file["image"].to<std::string>());
    if (!Paths::fileExists("images/" + image + "/Animation.json")) {
        for (const std::string& part : partsOf(image)) imagesToPrepare.push(part);
    } else {
        for (int i = 0; i < 10; ++i) {
            const std::string sheet = image + "/spritemap" + (i == 0 ? "" : std::to_string(i));
            if (!Paths::fileExists("images/" + sheet + ".png", "IMAGE")) continue;
            imagesToPrepare.push(sheet);
            break;
        }
    }
    const std::string own = file["vocals_file"].to<std::string>();
    if (!prefixVocals || own.empty()) return;
    songsToPrepare.push(*prefixVocals + "-" + own);
    if (character == CurrentSong::chart().player1()) dontPreloadDefaultVoices = true;
}

void LoadingState::prepare(const List<std::string>& images, const List<std::string>& sounds,
                           const List<std::string>& music) {
    for (const auto& [given, list] :
         {std::pair(images, imagesToPrepare), {sounds, soundsToPrepare}, {music, musicToPrepare}})
        if (given)
            for (const std::string& name : given.copy()) list.push(name);
}

void LoadingState::clearInvalids() {
    clearInvalidFrom(imagesToPrepare, "images", ".png", "IMAGE");
    clearInvalidFrom(soundsToPrepare, "sounds", ".ogg", "SOUND");
    clearInvalidFrom(musicToPrepare, "music", ".ogg", "SOUND");
    clearInvalidFrom(songsToPrepare, "songs", ".ogg", "SOUND", "songs");
}

void LoadingState::clearInvalidFrom(const List<std::string>& list, const std::string& prefix,
                                    const std::string& extension, const std::string& type,
                                    const std::optional<std::string>& parentFolder) {
    for (const std::string& entry : list.copy()) {
        const std::string folder = CoolUtil::trim(entry);
        if (!folder.ends_with('/')) continue;
        for (const std::string& place :
             Mods::directoriesWithFile(Paths::getSharedPath(), prefix + "/" + folder))
            for (const std::string& file : CoolUtil::namesIn(place)) {
                if (!file.ends_with(extension)) continue;
                const std::string name = folder + file.substr(0, file.size() - extension.size());
                if (!list.contains(name)) list.push(name);
            }
    }
    for (const std::string& entry : list.copy()) {
        const bool isFolder = CoolUtil::trim(entry).ends_with('/');
        const std::string file = (parentFolder == "songs" ? "" : prefix + "/") + entry + extension;
        if (!isFolder && Paths::fileExists(file, type, false, parentFolder)) continue;
        list.remove(entry);
        if (!isFolder) trace("Removed invalid " + prefix + ": " + entry);
    }
}

void LoadingState::startThreads() {
    ++newestRun;
    loaded = loadMax = 0;
    // Characters may share a sheet.
    const auto each = [](const List<std::string>& list, const auto& start) {
        std::unordered_set<std::string> started;
        for (const std::string& name : list.copy())
            if (started.insert(name).second) start(name);
    };
    each(soundsToPrepare, [](const std::string& name) { startSound("sound " + name, "sounds/" + name); });
    each(musicToPrepare, [](const std::string& name) { startSound("music " + name, "music/" + name); });
    each(songsToPrepare, [](const std::string& name) { startSound("song " + name, name, "songs"); });
    each(imagesToPrepare, startImage);
}

Ref<BitmapData> LoadingState::preloadGraphic(const std::string& key) {
    const auto graphic = Paths::image(key);
    return graphic ? graphic->bitmap() : nullptr;
}

Ref<Sound> LoadingState::preloadSound(const std::string& key, const std::optional<std::string>& path,
                                      bool modsAllowed, bool beepOnNull) {
    return Paths::returnSound(key, path, modsAllowed, beepOnNull);
}
