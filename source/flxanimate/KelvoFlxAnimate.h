// A figure of many pieces, loaded from paths, texts or what was read from them.
#pragma once

#include "flxanimate/FlxAnimate.h"

class KelvoFlxAnimate : public FlxAnimate {
public:
    static const Class& classTable();

    // The sprite map is a path that ends in ".json" or ".xml", or the text itself; the animation is a text,
    // or what was read from it. Beside the path of a JSON sprite map it is a path, too. Throws when it fails.
    void loadAtlasEx(const Value& image, const std::optional<std::string>& spriteMap = {},
                     const Value& animation = {});
    static std::string _removeBOM(const std::string& text);

    // Nothing while there is nothing to play.
    void pauseAnimation();
    void resumeAnimation();
    void draw() override;

private:
    bool isLoaded() const { return anim && anim->curInstance && anim->curSymbol(); }
};
