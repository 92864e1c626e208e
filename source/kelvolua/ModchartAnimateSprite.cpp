#include "kelvolua/ModchartAnimateSprite.h"

#include "backend/ClientPrefs.h"
#include "backend/NumberPair.h"

const Class& ModchartAnimateSprite::classTable() {
    using Me = ModchartAnimateSprite;
    static const Class& table = define<Me, KelvoFlxAnimate>("kelvolua.ModchartAnimateSprite")
                                    .constructor<double, double>({0, 0})
                                    .field("animOffsets", &Me::animOffsets)
                                    .method("addOffset", &Me::addOffset)
                                    .method("playAnim", &Me::playAnim, {false, false, 0});
    return table;
}

void ModchartAnimateSprite::init(double x, double y) {
    KelvoFlxAnimate::init(x, y);
    set_antialiasing(ClientPrefs::data->antialiasing);
}

void ModchartAnimateSprite::addOffset(const std::string& name, double x, double y) {
    animOffsets.set(name, NumberPair{x, y}.list());
}

void ModchartAnimateSprite::playAnim(const std::string& name, bool forced, bool reverse, int startFrame) {
    anim->play(name, forced, reverse, startFrame);
    if (!animOffsets.has(name)) return;
    const NumberPair shift = NumberPair::from(animOffsets[name]);
    offset.set(shift.x, shift.y);
}
