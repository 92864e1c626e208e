// A dark box with a title, shown over an editor. Callers fill it with widgets. Escape closes it.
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
    double _blockInput = 0.1; // seconds until ESCAPE and the buttons of addButton() work

    // Adds a button, `distance` pixels to the right of the box's middle. It is placed near the bottom of a
    // box of the default height. Move the button if the box is taller.
    Ref<KelvoUIButton> addButton(const std::string& label, double distance, const Function<void()>& onClick);
    // Adds a red button, for an action that can't be undone.
    void addWarningButton(const std::string& label, double distance, const Function<void()>& onClick);
    void addCloseButton(); // in the upper right corner
    // Adds a page for widgets at a position relative to the box's upper left corner.
    PageBuilder addPage(double x, double y);

    void create() override;
    void update(double elapsed) override;
    void destroy() override;
};
