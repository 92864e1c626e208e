#include "objects/AttachedSprite.h"

#include "backend/ClientPrefs.h"
#include "backend/Paths.h"
#include "flixel/graphics/frames/FlxAtlasFrames.h"

const Class& AttachedSprite::classTable() {
    using Me = AttachedSprite;
    using Name = std::optional<std::string>;
    static const Class& table = define<Me, FlxSprite>("objects.AttachedSprite")
                                    .constructor<Name, Name, Name, bool>({nullptr, nullptr, nullptr, false})
                                    .field("sprTracker", &Me::sprTracker)
                                    .field("xAdd", &Me::xAdd)
                                    .field("yAdd", &Me::yAdd)
                                    .field("angleAdd", &Me::angleAdd)
                                    .field("alphaMult", &Me::alphaMult)
                                    .field("copyAngle", &Me::copyAngle)
                                    .field("copyAlpha", &Me::copyAlpha)
                                    .field("copyVisible", &Me::copyVisible)
                                    .method("update", &Me::update);
    return table;
}

void AttachedSprite::init(const std::optional<std::string>& file, const std::optional<std::string>& anim,
                          const std::optional<std::string>& parentFolder, bool isLooped) {
    FlxSprite::init();
    if (anim) {
        set_frames(Paths::getSparrowAtlas(file.value_or(""), parentFolder));
        animation->addByPrefix("idle", *anim, 24, isLooped);
        animation->play("idle");
    } else if (file) {
        loadGraphic(Paths::image(*file, parentFolder));
    }
    set_antialiasing(ClientPrefs::data->antialiasing);
    scrollFactor.set();
}

void AttachedSprite::update(double elapsed) {
    FlxSprite::update(elapsed);
    if (!sprTracker) return;
    setPosition(sprTracker->x() + xAdd, sprTracker->y() + yAdd);
    scrollFactor.copyFrom(&sprTracker->scrollFactor);
    if (copyAngle) set_angle(sprTracker->angle() + angleAdd);
    if (copyAlpha) set_alpha(sprTracker->alpha() * alphaMult);
    if (copyVisible) set_visible(sprTracker->visible());
}

void AttachedSprite::destroy() {
    sprTracker = nullptr;
    FlxSprite::destroy();
}
