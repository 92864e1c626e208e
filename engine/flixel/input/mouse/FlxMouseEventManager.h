// Calls listeners when the pointer enters or leaves a sprite, and when the left mouse button is pressed or
// released on the sprite. Add the manager to a state, and the sprites to the manager.
#pragma once

#include "flixel/FlxSprite.h"

class FlxMouseEventManager final : public FlxBasic {
public:
    static const Class& classTable();
    using Listener = Function<void(Ref<FlxSprite>)>;

    // With `pixelPerfect`, transparent pixels aren't part of the sprite. `mouseChildren` has no effect.
    Ref<FlxSprite> add(Ref<FlxSprite> sprite, Listener down = nullptr, Listener up = nullptr,
                       Listener over = nullptr, Listener out = nullptr, bool mouseChildren = false,
                       bool mouseEnabled = true, bool pixelPerfect = true);
    void remove(Ref<FlxSprite> sprite);
    void removeAll() { entries_.clear(); }

    void update(double elapsed) override;
    void destroy() override;

private:
    struct Entry {
        Ref<FlxSprite> sprite;
        Listener down, up, over, out;
        bool mouseEnabled, pixelPerfect, isOver = false;
    };
    static bool touches(const Entry& entry);
    std::vector<Entry> entries_;
};
