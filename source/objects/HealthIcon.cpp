#include "objects/HealthIcon.h"

#include "backend/ClientPrefs.h"
#include "backend/Mods.h"
#include "backend/Paths.h"
#include "flixel/graphics/FlxGraphic.h"
#include "objects/PerScreen.h"

#include <cmath>
#include <unordered_map>

const Class& HealthIcon::classTable() {
    using Me = HealthIcon;
    static const Class& table = define<Me, FlxSprite>("objects.HealthIcon")
                                    .constructor<std::string, bool, bool>({"face", false, true})
                                    .field("sprTracker", &Me::sprTracker)
                                    .field("isPlayer", &Me::isPlayer)
                                    .field("char", &Me::char_)
                                    .field("iconOffsets", &Me::iconOffsets)
                                    .field("autoAdjustOffset", &Me::autoAdjustOffset)
                                    .method("changeIcon", &Me::changeIcon, {true})
                                    .method("getCharacter", &Me::getCharacter);
    return table;
}

void HealthIcon::init(const std::optional<std::string>& name, bool isPlayer, bool allowGPU) {
    FlxSprite::init();
    this->isPlayer = isPlayer;
    changeIcon(name, allowGPU);
    scrollFactor.set();
}

namespace {
constexpr const char* places[] = {"icons/", "icons/icon-"};

// Returns the image key of an icon. Keys are cached, because long lists show the same few icons many times.
std::string pictureOf(const std::string& name) {
    static auto& known = *new PerScreen<std::unordered_map<std::string, std::string>>;
    std::string& found = (*known)[Mods::currentModDirectory + "/" + name];
    for (const char* place : places)
        if (found.empty() && Paths::hasImage(place + name)) found = place + name;
    // The fallback isn't cached, because the icon's own picture may be added later.
    return found.empty() ? "icons/icon-face" : found;
}
}

void HealthIcon::forgetPicture(const std::string& name) {
    for (const char* place : places) Paths::forgetImage(place + name);
}

void HealthIcon::changeIcon(const std::optional<std::string>& given, bool allowGPU) {
    const std::string name = given.value_or("face");
    if (name == char_) return;
    char_ = name;
    const Ref<FlxGraphic> picture = Paths::image(pictureOf(name), {}, allowGPU);
    if (!picture) return;
    const int count = std::max(1, int(std::floor(double(picture->width()) / picture->height() + 0.5)));
    loadGraphic(picture, true, picture->width() / count, picture->height());
    iconOffsets = {(width() - 150) / count, (height() - 150) / count};
    updateHitbox();

    List<int> frames;
    for (int i = 0; i < numFrames(); ++i) frames.push(i);
    animation->add(name, frames, 0, false, isPlayer);
    animation->play(name);
    set_antialiasing(!name.ends_with("-pixel") && ClientPrefs::data->antialiasing);
}

void HealthIcon::update(double elapsed) {
    FlxSprite::update(elapsed);
    if (sprTracker) setPosition(sprTracker->x() + sprTracker->width() + 12, sprTracker->y() - 30);
}

void HealthIcon::updateHitbox() {
    FlxSprite::updateHitbox();
    if (autoAdjustOffset && iconOffsets) offset.set(iconOffsets[0], iconOffsets[1]);
}

void HealthIcon::destroy() {
    sprTracker = nullptr;
    FlxSprite::destroy();
}
