#include "objects/CheckboxThingie.h"

#include "backend/ClientPrefs.h"
#include "backend/Paths.h"
#include "flixel/graphics/frames/FlxAtlasFrames.h"

const Class& CheckboxThingie::classTable() {
    using Me = CheckboxThingie;
    static const Class& table = define<Me, FlxSprite>("objects.CheckboxThingie")
                                    .constructor<double, double, bool>({0, 0, false})
                                    .field("sprTracker", &Me::sprTracker)
                                    .property("daValue", &Me::daValue, &Me::set_daValue)
                                    .field("copyAlpha", &Me::copyAlpha)
                                    .field("offsetX", &Me::offsetX)
                                    .field("offsetY", &Me::offsetY)
                                    .method("animationFinished", &Me::animationFinished)
                                    .method("update", &Me::update);
    return table;
}

namespace {
// The pictures of each animation are placed differently, so each animation needs its own offset.
struct Motion {
    const char *name, *prefix;
    double offsetX, offsetY;
};
constexpr Motion motions[] = {{"unchecked", "checkbox0", 0, 2},
                              {"unchecking", "checkbox anim reverse", 25, 28},
                              {"checking", "checkbox anim0", 34, 25},
                              {"checked", "checkbox finish", 3, 12}};
}

void CheckboxThingie::init(double x, double y, bool checked) {
    FlxSprite::init(x, y);
    set_frames(Paths::getSparrowAtlas("checkboxanim"));
    for (const Motion& motion : motions) animation->addByPrefix(motion.name, motion.prefix, 24, false);
    set_antialiasing(ClientPrefs::data->antialiasing);
    setGraphicSize(int(0.9 * width()));
    updateHitbox();
    animationFinished(checked ? "checking" : "unchecking");
    animation->finishCallback = [this](const std::string& name) { animationFinished(name); };
    daValue_ = checked;
}

void CheckboxThingie::show(const char* name) {
    animation->play(name, true);
    for (const Motion& motion : motions)
        if (motion.name == std::string_view(name)) offset.set(motion.offsetX, motion.offsetY);
}

bool CheckboxThingie::set_daValue(bool checked) {
    daValue_ = checked;
    const std::string shown = animation->name().value_or("");
    const bool isThere =
        checked ? shown == "checked" || shown == "checking" : shown == "unchecked" || shown == "unchecking";
    if (!isThere) show(checked ? "checking" : "unchecking");
    return checked;
}

void CheckboxThingie::animationFinished(const std::string& name) {
    if (name == "checking") show("checked");
    if (name == "unchecking") show("unchecked");
}

void CheckboxThingie::update(double elapsed) {
    if (sprTracker) {
        setPosition(sprTracker->x() - 130 + offsetX, sprTracker->y() + distanceToLabel + offsetY);
        if (copyAlpha) set_alpha(sprTracker->alpha());
    }
    FlxSprite::update(elapsed);
}

void CheckboxThingie::destroy() {
    sprTracker = nullptr;
    FlxSprite::destroy();
}
