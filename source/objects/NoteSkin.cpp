#include "objects/NoteSkin.h"

#include "backend/ClientPrefs.h"
#include "backend/CoolUtil.h"
#include "backend/CurrentSong.h"
#include "backend/Paths.h"
#include "core/Unicode.h"
#include "flixel/graphics/frames/FlxAtlasFrames.h"
#include "flixel/graphics/frames/FlxTileFrames.h"
#include "objects/PerScreen.h"

#include <algorithm>

namespace {
constexpr int columns = 4;
std::string keyOf(const std::string& key) { return (CurrentSong::isPixelStage() ? "pixelUI/" : "") + key; }
bool hasPicture(const std::string& key) { return Paths::fileExists("images/" + key + ".png", "IMAGE"); }

using Frames = Ref<FlxFramesCollection>;
using Known = PerScreen<std::unordered_map<std::string, Frames>>;

// A song asks for the same few sheets with every hit.
template<class Load> Frames remembered(Known& known, const std::string& key, Load load) {
    const auto [place, isNew] = known->try_emplace(key);
    Frames& frames = place->second;
    if (isNew || (frames && frames->parent && frames->parent->isDestroyed()))
        frames = hasPicture(key) ? load() : nullptr;
    return frames;
}
}

Ref<FlxFramesCollection> NoteSkin::sheet(const std::string& key) {
    static auto& known = *new Known;
    return remembered(known, key, [&]() -> Frames { return Paths::getSparrowAtlas(key); });
}

Ref<FlxFramesCollection> NoteSkin::frames(const std::string& key, int rows) {
    if (!CurrentSong::isPixelStage()) return sheet(key);
    static auto& known = *new Known;
    return remembered(known, keyOf(key), [&]() -> Frames {
        const Ref<FlxGraphic> grid = Paths::image(keyOf(key));
        if (!grid || grid->width() < columns || grid->height() < rows) return nullptr;
        return FlxTileFrames::cut(grid, grid->width() / columns, grid->height() / rows);
    });
}

bool NoteSkin::exists(const std::string& key) { return hasPicture(keyOf(key)); }

std::string NoteSkin::postfix() {
    const std::string& skin = ClientPrefs::data->noteSkin;
    if (skin == ClientPrefs::defaultData->noteSkin) return "";
    std::string name = lowerCase(CoolUtil::trim(skin));
    std::ranges::replace(name, ' ', '_');
    return "-" + name;
}
