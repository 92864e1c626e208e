#include "objects/NoteSplash.h"

#include "backend/ClientPrefs.h"
#include "backend/CoolUtil.h"
#include "backend/CurrentSong.h"
#include "backend/NumberPair.h"
#include "backend/Paths.h"
#include "backend/RecordFile.h"
#include "backend/animation/KelvoAnimationController.h"
#include "core/Files.h"
#include "core/Log.h"
#include "core/Unicode.h"
#include "flixel/FlxG.h"
#include "flixel/graphics/frames/FlxAtlasFrames.h"
#include "flixel/group/FlxTypedGroup.h"
#include "flixel/math/FlxRandom.h"
#include "objects/Note.h"
#include "objects/NoteSkin.h"
#include "objects/StrumNote.h"

#include <algorithm>

std::string NoteSplash::DEFAULT_SKIN = "noteSplashes/noteSplashes";
Map NoteSplash::configs;

const Class& NoteSplash::classTable() {
    using Me = NoteSplash;
    static const Class& table = define<Me, FlxSprite>("objects.NoteSplash")
                                    .constructor<std::optional<std::string>>({nullptr})
                                    .field("rgbShader", &Me::rgbShader)
                                    .field("skin", &Me::skin)
                                    .property("config", &Me::config, &Me::set_config, &Me::config_)
                                    .field("babyArrow", &Me::babyArrow)
                                    .field("noteDataMap", &Me::noteDataMap)
                                    .field("noteData", &Me::noteData)
                                    .method("loadSplash", &Me::loadSplash, {nullptr})
                                    .method("spawnSplashNote", &Me::spawnSplashNote, {nullptr, nullptr, true})
                                    .method("playDefaultAnim", &Me::playDefaultAnim)
                                    .statics("DEFAULT_SKIN", &DEFAULT_SKIN)
                                    .statics("configs", &configs)
                                    .staticMethod("createConfig", &createConfig)
                                    .staticMethod("getSplashSkinPostfix", &getSplashSkinPostfix)
                                    .staticMethod("addAnimationToConfig", &addAnimationToConfig);
    return table;
}

void NoteSplash::init(const std::optional<std::string>& skin) {
    animation = make<KelvoAnimationController>(this);
    FlxSprite::init();
    rgbShader = make<PixelSplashShaderRef>();
    shader = rgbShader->shader;
    loadSplash(skin);
}

std::string NoteSplash::getSplashSkinPostfix() { return postfixOf(ClientPrefs::data->splashSkin); }

std::string NoteSplash::postfixOf(const std::string& choice) {
    if (choice == ClientPrefs::defaultData->splashSkin) return "";
    std::string name = lowerCase(CoolUtil::trim(choice));
    std::ranges::replace(name, ' ', '-');
    return "-" + name;
}

Record NoteSplash::createConfig() {
    return {{"animations", Map()}, {"allowRGB", true}, {"allowPixel", true}, {"rgb", {}}, {"scale", 1.}};
}

Record NoteSplash::addAnimationToConfig(Record config, double scale, const std::string& name,
                                        const std::string& prefix, const List<int>& fps,
                                        const List<double>& offsets, const List<int>& indices, int noteData) {
    if (!config) config = createConfig();
    const Record old = config["animations"].at(name).to<Record>();
    const Record entry = old ? old.copy() : Record();
    entry.set("prefix", prefix);
    entry.set("offsets", offsets);
    entry.set("indices", indices);
    entry.set("fps", fps);
    entry.set("name", name);
    entry.set("noteData", noteData);
    config["animations"].put(name, entry);
    config.set("scale", scale);
    return config;
}

namespace {
std::string fileOf(const std::string& skin) { return "images/" + skin + ".json"; }
}

Record NoteSplash::readConfig(const std::string& path) {
    if (!Files::exists(path)) return nullptr;
    const Record config = requireRecord(path);
    const Map animations;
    if (const Record entries = config["animations"].to<Record>())
        entries.forEach([&](const std::string& name, const Value& entry) { animations.set(name, entry); });
    config.set("animations", animations);
    return config;
}

namespace {
Record configOf(const std::string& skin) {
    if (!NoteSplash::configs) NoteSplash::configs = {};
    if (const Record known = NoteSplash::configs[fileOf(skin)].to<Record>()) return known;
    Record config;
    try {
        config = NoteSplash::readConfig(Paths::getPath(fileOf(skin)));
        if (!config) return nullptr;
    } catch (const std::exception& error) {
        trace(error.what());
        config = NoteSplash::createConfig();
    }
    NoteSplash::configs.set(fileOf(skin), config);
    return config;
}

// Returns the lowest and the highest frame rate of an animation. Each splash uses a random rate in between.
std::pair<int, int> ratesOf(const Record& entry) {
    const auto rate = [&](int i) {
        const Value rates = entry["fps"];
        const Value rate = rates.isList() ? rates.at(i) : Value();
        return rate.isNumber() ? std::max(0, rate.toInt()) : 24;
    };
    return std::minmax({rate(0), rate(1)});
}
}

void NoteSplash::preload(const std::string& skin) {
    if (NoteSkin::sheet(skin)) configOf(skin);
}

void NoteSplash::loadSplash(const std::optional<std::string>& wanted) {
    set_config(nullptr);
    std::string key = wanted.value_or("");
    if (key.empty()) key = CurrentSong::chart().splashSkin();
    if (key.empty()) key = DEFAULT_SKIN + getSplashSkinPostfix();
    Ref<FlxFramesCollection> sheet = NoteSkin::sheet(key);
    if (!sheet) {
        key = DEFAULT_SKIN;
        sheet = NoteSkin::sheet(key);
    }
    skin = key;
    set_frames(sheet);
    if (const Record config = configOf(key)) set_config(config);
}

Record NoteSplash::set_config(const Record& config) {
    config_ = config ? config : createConfig();
    noteDataMap.clear();
    if (const Map animations = config_["animations"].to<Map>())
        for (const auto& entry : animations.data()->table.entries())
            if (entry.present && entry.value.isRecord()) applyEntry(entry.value.to<Record>());
    const double size = config_["scale"].toFloat();
    scale.set(size, size);
    return config_;
}

void NoteSplash::applyEntry(const Record& entry) {
    const Value name = entry["name"], prefix = entry["prefix"];
    if (!name.isText() || !prefix.isText() || name.asText().empty() || prefix.asText().empty()) return;
    const int rate = ratesOf(entry).second;
    const auto indices = entry["indices"].to<List<int>>();
    if (indices && !indices.empty())
        animation->addByIndices(name.asText(), prefix.asText(), indices, "", rate, false);
    else
        animation->addByPrefix(name.asText(), prefix.asText(), rate, false);
    noteDataMap.set(entry["noteData"].toInt(), name);
}

std::optional<std::string> NoteSplash::playDefaultAnim() {
    const auto name = noteDataMap[noteData].to<std::optional<std::string>>();
    if (name && animation->exists(*name))
        animation->play(name, true);
    else
        set_visible(false);
    return name;
}

namespace {
constexpr int lanes = 4;

int channelOf(const Value& color, const char* name) {
    const Value channel = color.get(name);
    return channel.isNumber() ? std::clamp(channel.toInt(), 0, 255) : 0;
}
}

int NoteSplash::chooseVariant(int wanted) const {
    const int lane = wanted % lanes;
    const auto has = [&](int key) {
        const Value name = noteDataMap[key];
        return name.isText() && animation->exists(name.asText());
    };
    // Choose randomly between the first two variants. Further variants are never chosen.
    if (!has(lane) || !has(lane + lanes)) return wanted;
    return FlxG::random->Bool(50) ? lane : lane + lanes;
}

void NoteSplash::showIn(const Ref<FlxTypedGroup>& group, const Ref<Note>& note,
                        const Ref<StrumNote>& receptor) {
    group->each<NoteSplash>([&](NoteSplash& old) {
        if (old.alive()) return;
        group->remove(&old);
        old.destroy();
    });
    const auto splash = make<NoteSplash>();
    splash->babyArrow = receptor;
    splash->spawnSplashNote(note);
    group->add(splash);
}

void NoteSplash::spawnSplashNote(const Ref<Note>& note, const std::optional<int>& wantedData,
                                 bool randomize) {
    if (note) {
        const Value texture = note->noteSplashData()["texture"];
        if (!texture.isNull()) loadSplash(texture.toText());
        if (note->noteSplashData()["disabled"].toBool()) return;
    }
    if (babyArrow) setPosition(babyArrow->x(), babyArrow->y());

    const int lane = wantedData.value_or(note ? note->noteData : 0);
    noteData = randomize ? chooseVariant(lane) : lane;
    const auto name = playDefaultAnim();
    if (!name || !animation->exists(*name)) return kill();

    const bool allowsColors = config_["allowRGB"].toBool();
    const Record settings = note ? note->noteSplashData() : Note::defaultSplashData();
    rgbShader->copyValues(allowsColors ? paletteFor(settings, noteData % lanes) : nullptr);
    if (!config_["allowPixel"].toBool()) rgbShader->set_pixelAmount(1);

    set_alpha(settings["a"].toFloat());
    set_antialiasing(settings["antialiasing"].toBool() && !CurrentSong::isPixelStage());

    animation->finishCallback = [self = Weak<NoteSplash>(this)](const std::string&) {
        if (const Ref<NoteSplash> splash = self.lock()) splash->kill();
    };
    const Record entry = config_["animations"].at(*name).to<Record>();
    const NumberPair shift = NumberPair::from(entry ? entry["offsets"] : Value());
    offset.set(shift.x, shift.y);
    if (!entry) return;
    const auto [slowest, quickest] = ratesOf(entry);
    animation->curAnim()->frameRate = FlxG::random->Int(slowest, quickest);
}

Ref<RGBPalette> NoteSplash::paletteFor(const Record& settings, int lane) const {
    const Ref<RGBPalette> shared = Note::initializeGlobalRGBShader(lane);
    if (!usesSkinColors && (!settings["useRGBShader"].toBool() || CurrentSong::chart().disableNoteRGB()))
        return nullptr;
    const auto colors = config_["rgb"].to<List<Value>>();
    if (!colors || (settings["useGlobalShader"].toBool() && !usesSkinColors)) return shared;

    const Ref<RGBPalette> own = make<RGBPalette>();
    const List<int> players = Note::colorsOf(lane);
    constexpr int (RGBPalette::*setters[])(int) = {&RGBPalette::set_r, &RGBPalette::set_g,
                                                   &RGBPalette::set_b};
    for (int i = 0; i < std::min(3, int(colors.size())); ++i) {
        const Value color = colors[i];
        const int given = int(0xFF000000u | unsigned(channelOf(color, "r") << 16 |
                                                     channelOf(color, "g") << 8 | channelOf(color, "b")));
        ((*own).*setters[i])(color.isNull() ? players[i] : given);
    }
    return own;
}

void NoteSplash::update(double elapsed) {
    FlxSprite::update(elapsed);
    if (babyArrow) setPosition(babyArrow->x(), babyArrow->y());
}

void NoteSplash::destroy() {
    FlxSprite::destroy();
    babyArrow = nullptr;
}
