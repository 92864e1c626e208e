#include "backend/readAhead.h"

#include "core/Background.h"
#include "core/Files.h"
#include "core/Log.h"
#include "flixel/graphics/FlxGraphic.h"
#include "openfl/display/BitmapData.h"
#include "openfl/media/Sound.h"
#include "sound/SoundData.h"

static std::unique_ptr<Image> readImage(const std::string& path) {
    try {
        return std::make_unique<Image>(loadImage(path));
    } catch (const std::exception& error) {
        trace(error.what());
        return nullptr;
    }
}

static void tell(const AssetAnswer& done, bool isThere) {
    if (done) done(isThere);
}

void readImageAhead(const std::string& key, const AssetAnswer& done) {
    const std::string file = "images/" + key + ".png", path = Paths::getPath(file, "IMAGE");
    // For the next screen, which forgets what this one has asked for.
    const auto keepKnown = [key, file] {
        const auto graphic = Paths::currentTrackedAssets.has(file) ? Paths::image(key) : nullptr;
        return graphic && Paths::cacheBitmap(file, {}, graphic->bitmap());
    };
    if (keepKnown()) return tell(done, true);
    if (!Files::exists(path)) return tell(done, false);
    background([path] { return readImage(path); },
               [=](std::unique_ptr<Image> image) {
                   if (image && !keepKnown()) { // whoever couldn't wait has read it himself
                       const auto graphic = Paths::cacheBitmap(file, {}, make<BitmapData>(std::move(*image)));
                       graphic->texture(); // now, and not in the first frame that shows it
                   }
                   tell(done, bool(image));
               });
}

void readSoundAhead(const std::string& key, const Paths::Folder& parentFolder, const AssetAnswer& done) {
    const std::string path = Paths::getPath(key + "." + Paths::SOUND_EXT, "SOUND", parentFolder);
    Paths::localTrackedAssets.push(path);
    if (Paths::currentTrackedSounds.has(path)) return tell(done, true);
    background([path] { return SoundData::load(path); },
               [=](const std::shared_ptr<const SoundData>& data) {
                   if (data && !Paths::currentTrackedSounds.has(path))
                       Paths::currentTrackedSounds.set(path, Sound::fromData(data));
                   tell(done, bool(data));
               });
}
