#include "backend/AnimationEntry.h"

#include "flixel/animation/FlxAnimationController.h"

#include <cmath>

AnimationEntry::AnimationEntry(const Value& entry, double frameRate, bool isLooped)
    : name(entry.get("anim").toText()), prefix(entry.get("name").toText()), frameRate(frameRate),
      isLooped(isLooped), indices(nullptr), offsets(entry.get("offsets").to<List<double>>()) {
    if (const Value rate = entry.get("fps"); rate.isNumber() && std::isfinite(rate.asNumber()))
        this->frameRate = rate.asNumber();
    if (const Value loop = entry.get("loop"); !loop.isNull())
        this->isLooped = loop.isNumber() ? loop.asNumber() != 0 : loop.toBool();
    if (const auto listed = entry.get("indices").to<List<int>>(); listed && !listed.empty()) indices = listed;
}

void AnimationEntry::addTo(FlxAnimationController& animation) const {
    if (indices)
        animation.addByIndices(name, prefix, indices, "", frameRate, isLooped);
    else
        animation.addByPrefix(name, prefix, frameRate, isLooped);
}
