#include "backend/DiscordPresence.h"

const Class& DiscordPresence::classTable() {
    using Me = DiscordPresence;
    static const Class& table = define<Me, Object>("backend.DiscordPresence")
                                    .constructor<>()
                                    .field("state", &Me::state)
                                    .field("details", &Me::details)
                                    .field("smallImageKey", &Me::smallImageKey)
                                    .field("largeImageKey", &Me::largeImageKey)
                                    .field("largeImageText", &Me::largeImageText)
                                    .field("startTimestamp", &Me::startTimestamp)
                                    .field("endTimestamp", &Me::endTimestamp);
    return table;
}

std::string DiscordPresence::toString() const {
    std::string text;
    const Value self = this;
    for (const std::string& name : classTable().fieldNames())
        text += (text.empty() ? "(" : " | ") + name + ": " + self.get(name).toText();
    return text + ")";
}
