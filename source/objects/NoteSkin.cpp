#include "objects/NoteSkin.h"

#include "backend/ClientPrefs.h"
#include "backend/CoolUtil.h"
#include "backend/CurrentSong.h"
#include "backend/Paths.h"
#include "core/Unicode.h"
#include "flixel/graphics/frames/FlxAtlasFrames.h"
#include "flixel/graphics/frames/FlxTileFrames.h"

#include <algorithm>

namespace {
constexpr int columns = 4;
std::string keyOf(const std::string& key) { return (CurrentSong::isPixelStage() ? "pixelUI/" : "") + key; }
}

Ref<FlxFramesCollection> NoteSkin::frames(const std::string& key, int rows) {
    if (!exists(key)) return nullptr;
    if (!CurrentSong::isPixelStage()) return Paths::getSparrowAtlas(key);
    const Ref<FlxGraphic> grid = Paths::image(keyOf(key));
    if (!grid || grid->width() < columns || grid->height() < rows) return nullptr;
    return FlxTileFrames::cut(grid, grid->width() / columns, grid->height() / rows);
}

bool NoteSkin::exists(const std::string& key) {
    return Paths::fileExists("images/" + keyOf(key) + ".png", "IMAGE");
}

std::string NoteSkin::postfix() {
    const std::string& skin = ClientPrefs::data->noteSkin;
    if (skin == ClientPrefs::defaultData->noteSkin) return "";
    std::string name = lowerCase(CoolUtil::trim(skin));
    std::ranges::replace(name, ' ', '_');
    return "-" + name;
}
