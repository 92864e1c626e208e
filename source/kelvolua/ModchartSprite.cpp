#include "kelvolua/ModchartSprite.h"

#include "backend/ClientPrefs.h"
#include "backend/NumberPair.h"

const Class& ModchartSprite::classTable() {
    static const Class& table = define<ModchartSprite, FlxSprite>("kelvolua.ModchartSprite")
                                    .constructor<double, double>({0, 0})
                                    .field("animOffsets", &ModchartSprite::animOffsets)
                                    .method("addOffset", &ModchartSprite::addOffset)
                                    .method("playAnim", &ModchartSprite::playAnim, {false, false, 0});
    return table;
}

void ModchartSprite::init(double x, double y) {
    FlxSprite::init(x, y);
    set_antialiasing(ClientPrefs::data->antialiasing);
}

void ModchartSprite::addOffset(const std::string& name, double x, double y) {
    animOffsets.set(name, NumberPair{x, y}.list());
}

void ModchartSprite::playAnim(const std::string& name, bool forced, bool reverse, int startFrame) {
    animation->play(name, forced, reverse, startFrame);
    if (!animOffsets.has(name)) return;
    const NumberPair shift = NumberPair::from(animOffsets[name]);
    offset.set(shift.x, shift.y);
}
