// A dark box with a title over an editor, for whatever a caller puts into it. Escape closes it.
#pragma once

#include "backend/MusicBeatSubstate.h"
#include "states/editors/content/PageBuilder.h"

class FlxSprite;
class FlxText;
class KelvoUIButton;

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

    // In the lower part of a box of usual size, so far from its middle.
    Ref<KelvoUIButton> addButton(const std::string& label, double distance, const Function<void()>& onClick);
    // A red one, for what can't be taken back.
    void addWarningButton(const std::string& label, double distance, const Function<void()>& onClick);
    void addCloseButton(); // in the upper right corner
    // For widgets, so far from its upper left corner.
    PageBuilder addPage(double x, double y);

    void create() override;
    void update(double elapsed) override;
    void destroy() override;
};
