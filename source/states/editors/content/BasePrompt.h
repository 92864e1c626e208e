// A dark box with a title over an editor, for whatever a caller puts into it. Escape closes it.
#pragma once

#include "backend/MusicBeatSubstate.h"

class FlxSprite;
class FlxText;

class BasePrompt : public MusicBeatSubstate {
public:
    using Creator = Function<void(Ref<BasePrompt>)>;
    using Updater = Function<void(Ref<BasePrompt>, double)>;
    static const Class& classTable();
    void init(double width = 420, double height = 160, const std::string& title = "",
              const Creator& onCreate = nullptr, const Updater& onUpdate = nullptr);

    double _sizeX = 420, _sizeY = 160;
    std::string _title;
    Creator onCreate; // adds the content
    Updater onUpdate;
    Ref<FlxSprite> bg;
    Ref<FlxText> titleText;
    double _blockInput = 0.1; // seconds in which keys and buttons don't answer it yet

    void create() override;
    void update(double elapsed) override;
    void destroy() override;
};
