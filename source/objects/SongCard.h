// A panel with the title and credits of a song. It slides in from the left once.
#pragma once

#include "flixel/group/FlxSpriteGroup.h"

class FlxText;

class SongCard final : public FlxSpriteGroup {
public:
    static const Class& classTable();
    void init(double x, double y, const Record& data);

    Record data{nullptr}; // the song's metadata
    Ref<FlxText> text;
    Ref<FlxSprite> bg;
    double padding = 10;

    std::string formString() const;
    // Slides in, stays for a while, slides out and is destroyed.
    void display();

private:
    bool isShown_ = false;
};
