// An animation atlas that can be loaded from files, from their text or from parsed data.
#pragma once

#include "flxanimate/FlxAnimate.h"

class KelvoFlxAnimate : public FlxAnimate {
public:
    static const Class& classTable();

    // `spriteMap` is the text of a sprite map, or a path that ends in ".json" or ".xml". `animation` is the
    // text of "Animation.json" or the value parsed from it. If `spriteMap` is the path of a JSON file, a text
    // in `animation` is a path, too. Throws if loading fails.
    void loadAtlasEx(const Value& image, const std::optional<std::string>& spriteMap = {},
                     const Value& animation = {});
    static std::string _removeBOM(const std::string& text);

    // These do nothing while no animation is loaded.
    void pauseAnimation();
    void resumeAnimation();
    void draw() override;

private:
    bool isLoaded() const { return anim && anim->curInstance && anim->curSymbol(); }
};
