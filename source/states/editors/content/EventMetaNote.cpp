#include "states/editors/content/EventMetaNote.h"

#include "backend/Paths.h"
#include "flixel/text/FlxText.h"
#include "states/editors/content/ChartingGridSprite.h"

#include <cmath>

const Class& EventMetaNote::classTable() {
    using Me = EventMetaNote;
    static const Class& table = define<Me, MetaNote>("states.editors.content.EventMetaNote")
                                    .constructor<double, List<Value>>()
                                    .field("events", &Me::events)
                                    .field("eventText", &Me::eventText)
                                    .method("updateEventText", &Me::updateEventText);
    return table;
}

void EventMetaNote::init(double time, const List<Value>& entry) {
    MetaNote::init(time, -1, entry);
    isEvent = true;
    events = entry[1].to<List<Value>>();
    loadGraphic(Paths::image("editors/eventIcon"));
    fitToCell();
}

namespace {
std::string describe(const List<Value>& events, double time) {
    const std::string when = Value(std::floor(time)).toText();
    const auto part = [](const Value& event, int index) {
        return event.isList() ? event.at(index).toText() : "null";
    };
    if (events.empty()) return "ERROR FAILSAFE";
    if (events.size() == 1)
        return "Event: " + part(events[0], 0) + " (" + when + " ms)\nValue 1: " + part(events[0], 1) +
               "\nValue 2: " + part(events[0], 2);
    std::string names;
    for (const Value& event : events) names += (names.empty() ? "" : ", ") + part(event, 0);
    return std::to_string(events.size()) + " Events (" + when + " ms):\n" + names;
}
}

void EventMetaNote::updateEventText() {
    if (eventText) eventText->set_text(describe(events, strumTime));
}

void EventMetaNote::draw() {
    constexpr double textWidth = 400, textHeight = 100;
    if (!isInView(textHeight, textHeight)) return;
    if (showsText) {
        if (!eventText) {
            eventText = make<FlxText>(0, 0, textWidth, "", 12);
            eventText->setFormat(Paths::font("vcr.ttf"), 12, -1, TextAlign::Right);
            eventText->scrollFactor.set_x(0);
            updateEventText();
        }
        eventText->setPosition(x() - eventText->width() - textGap,
                               y() + (height() - eventText->height()) / 2);
        eventText->set_alpha(alpha());
        eventText->draw();
    }
    MetaNote::draw();
}
