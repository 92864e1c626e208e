#include "objects/NoteSkin.h"

#include "backend/ClientPrefs.h"
#include "backend/CoolUtil.h"
#include "backend/CurrentSong.h"
#include "backend/Paths.h"
#include "core/Unicode.h"
#include "flixel/graphics/frames/FlxAtlasFrames.h"
#include "flixel/math/FlxRect.h"
#include "objects/Note.h"
#include "objects/PerScreen.h"

#include <algorithm>

namespace {
constexpr int columns = 4, noteRows = 5, holdRows = 2;
std::string keyOf(const std::string& key) { return (CurrentSong::isPixelStage() ? "pixelUI/" : "") + key; }

using Frames = Ref<FlxFramesCollection>;
}

Ref<FlxFramesCollection> NoteSkin::sheet(const std::string& key) {
    // Cached, because each splash asks for its sheet.
    static auto& known = *new PerScreen<std::unordered_map<std::string, Frames>>;
    const auto [place, isNew] = known->try_emplace(key);
    Frames& frames = place->second;
    if (!isNew && !(frames && frames->parent->isDestroyed())) return frames;
    frames = Paths::hasImage(key) ? Frames(Paths::getSparrowAtlas(key)) : nullptr;
    // Upload the picture to the graphics card now, so that the first hit doesn't have to wait.
    if (frames && FlxG::game) frames->parent->texture();
    return frames;
}

Ref<FlxFramesCollection> NoteSkin::frames(const std::string& key) {
    return CurrentSong::isPixelStage() ? grid(key, key + "ENDS", false) : sheet(key);
}

namespace {
struct Grids {
    Frames notes, holds;
    bool isGone() const { return notes && notes->parent->isDestroyed(); }
};

// Divides a skin's picture `part` into cells. `picture` contains `part` at the y coordinate `top`.
Frames cut(const Ref<FlxGraphic>& picture, int top, const Ref<FlxGraphic>& part, int rows) {
    const int width = part->width() / columns, height = part->height() / rows;
    if (width == 0 || height == 0) return nullptr;
    const auto frames = make<FlxFramesCollection>(picture);
    for (int cell = 0; cell < columns * rows; ++cell)
        frames->addFrame("", cell % columns * width, top + cell / columns * height, width, height);
    return frames;
}

Grids cutGrids(const std::string& notesKey, const std::string& holdsKey) {
    const auto load = [](const std::string& key) {
        return Paths::hasImage(key) ? Paths::image(key) : nullptr;
    };
    const Ref<FlxGraphic> notes = load(notesKey), holds = load(holdsKey);
    if (!notes || !holds)
        return {notes ? cut(notes, 0, notes, noteRows) : nullptr,
                holds ? cut(holds, 0, holds, holdRows) : nullptr};
    const auto both = make<BitmapData>(std::max(notes->width(), holds->width()),
                                       notes->height() + holds->height(), true, 0);
    both->copyPixels(notes->bitmap(), make<FlxRect>(0, 0, notes->width(), notes->height()), make<FlxPoint>());
    both->copyPixels(holds->bitmap(), make<FlxRect>(0, 0, holds->width(), holds->height()),
                     make<FlxPoint>(0, notes->height()));
    const auto picture = make<FlxGraphic>(both, notes->key);
    return {cut(picture, 0, notes, noteRows), cut(picture, notes->height(), holds, holdRows)};
}
}

Ref<FlxFramesCollection> NoteSkin::grid(const std::string& notes, const std::string& holds, bool isHold) {
    static auto& known = *new PerScreen<std::unordered_map<std::string, Grids>>;
    const auto [place, isNew] = known->try_emplace(notes + '\n' + holds);
    Grids& grids = place->second;
    if (isNew || grids.isGone()) grids = cutGrids(keyOf(notes), keyOf(holds));
    return isHold ? grids.holds : grids.notes;
}

bool NoteSkin::exists(const std::string& key) { return Paths::hasImage(keyOf(key)); }

NoteSkin::Choice NoteSkin::choose(const std::string& wanted) {
    for (const std::string& skin : {wanted, Note::defaultNoteSkin})
        for (const std::string& variant : {postfix(), std::string()})
            if (exists(skin + variant)) return {skin, variant};
    return {wanted, ""};
}

std::string NoteSkin::postfix() { return postfixOf(ClientPrefs::data->noteSkin); }

std::string NoteSkin::postfixOf(const std::string& choice) {
    if (choice == ClientPrefs::defaultData->noteSkin) return "";
    std::string name = lowerCase(CoolUtil::trim(choice));
    std::ranges::replace(name, ' ', '_');
    return "-" + name;
}
