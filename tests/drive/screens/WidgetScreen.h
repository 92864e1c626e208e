// A page of widgets that notes what they report, and the keys that they leave to the screen.
#pragma once

#include "backend/MusicBeatState.h"

class WidgetScreen final : public MusicBeatState {
public:
    static const Class& classTable();
    // A JSON list of [class, arguments…].
    void init(const std::string& widgets);
    void create() override;
    void update(double elapsed) override;
    // As scripts send keys that no keyboard has.
    void sendKey(int keyCode, int charCode = 0, bool shift = false);
    void UIEvent(const std::string& id, Ref<FlxBasic> sender);

    List<Ref<FlxBasic>> widgets;
    List<std::string> events; // such as "button_click 0", by the widget's place in the list
    int shortcuts = 0;
    bool destroysSenders = false;

private:
    std::string description_;
};
