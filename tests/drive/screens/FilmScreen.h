// Plays a film over the whole screen, and counts how often the film has ended.
#pragma once

#include "flixel/FlxState.h"
#include "hxvlc/flixel/FlxVideoSprite.h"

class FilmScreen final : public FlxState {
public:
    static const Class& classTable();
    void init(const std::string& film);
    void create() override;
    Ref<FlxVideoSprite> sprite;
    int ends = 0;

private:
    std::string film_;
};
