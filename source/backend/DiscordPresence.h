// What the chat client shows about the game. DiscordClient::updatePresence() sends it.
#pragma once

#include "core/core.h"

class DiscordPresence final : public Object {
public:
    static const Class& classTable();

    std::string details, state; // first line, second line
    std::string smallImageKey, largeImageKey, largeImageText;
    int startTimestamp = 0, endTimestamp = 0; // seconds since 1970, 0 for none
    std::string toString() const override;
};
