// What the player's chat client shows of the game. Nothing is sent before DiscordClient::updatePresence().
#pragma once

#include "core/core.h"

class DiscordPresence final : public Object {
public:
    static const Class& classTable();

    std::string details, state; // the first line and the second
    std::string smallImageKey, largeImageKey, largeImageText;
    int startTimestamp = 0, endTimestamp = 0; // seconds since 1970, 0 for none
    std::string toString() const override;
};
