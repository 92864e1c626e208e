#include "objects/BGSprite.h"

#include "backend/ClientPrefs.h"
#include "backend/Paths.h"
#include "flixel/graphics/frames/FlxAtlasFrames.h"

const Class& BGSprite::classTable() {
    static const Class& table =
        define<BGSprite, FlxSprite>("objects.BGSprite")
            .constructor<std::optional<std::string>, double, double, double, double, List<std::string>, bool>(
                {0, 0, 1, 1, nullptr, false})
            .field("idleAnim", &BGSprite::idleAnim)
            .method("dance", &BGSprite::dance, {false});
    return table;
}

void BGSprite::init(const std::optional<std::string>& image, double x, double y, double scrollX,
                    double scrollY, const List<std::string>& animations, bool isLooped) {
    FlxSprite::init(x, y);
    if (animations) {
        if (image) set_frames(Paths::getSparrowAtlas(*image));
        for (const std::string& name : animations) {
            animation->addByPrefix(name, name, 24, isLooped);
            if (idleAnim) continue;
            idleAnim = name;
            animation->play(name);
        }
    } else {
        if (image) loadGraphic(Paths::image(*image));
        set_active(false);
    }
    scrollFactor.set(scrollX, scrollY);
    set_antialiasing(ClientPrefs::data->antialiasing);
}

void BGSprite::dance(bool force) {
    if (idleAnim) animation->play(*idleAnim, force);
}
