// Shows widgets, records their events, and counts the key presses that no text field has taken.
#pragma once

#include "backend/MusicBeatState.h"

class WidgetScreen final : public MusicBeatState {
public:
    static const Class& classTable();
    // `widgets` is a JSON list with [class, arguments…] for each widget.
    void init(const std::string& widgets);
    void create() override;
    void update(double elapsed) override;
    // Sends a key event as a script can, also for keys that no keyboard has.
    void sendKey(int keyCode, int charCode = 0, bool shift = false);
    void UIEvent(const std::string& id, Ref<FlxBasic> sender);

    List<Ref<FlxBasic>> widgets;
    List<std::string> events; // such as "button_click 0", where 0 is the widget's index
    int shortcuts = 0;        // key presses that no text field has taken
    bool destroysSenders = false;

private:
    std::string description_;
};
