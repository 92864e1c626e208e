// Shows in the player's chat client what the player is doing in the game.
#pragma once

#include "backend/DiscordPresence.h"

class LuaState;

class DiscordClient {
public:
    static const Class& classTable();

    static bool isInitialized;
    static Ref<DiscordPresence> presence;
    // The id under which the chat client stores the game's pictures. A mod may set its own id. The game's own
    // id is "". With this id, no connection is made, and everything else works as usual.
    static const std::string _defaultID;
    static const std::string& clientID() { return clientID_; }
    // Null and "" select the game's own id.
    static std::string set_clientID(const std::optional<std::string>& id);
    static void resetClientID() { set_clientID({}); }
    // Uses the id in the pack.json of the current mod, if it has one.
    static void loadModRPC();

    // Called once at startup. Makes sure that the connection ends when the window is closed.
    static void prepare();
    // Connects or disconnects, depending on the setting `discordRPC`.
    static void check();
    static void initialize();
    // The function that ends the connection. Scripts may replace it; null restores the original.
    static Function<void()> shutdown();
    static void set_shutdown(Function<void()> function) { shutdown_ = function; }

    // With `hasStartTimestamp`, `endTimestamp` is the remaining time in milliseconds; 0: none.
    static void changePresence(const std::optional<std::string>& details = {},
                               const std::optional<std::string>& state = {},
                               const std::optional<std::string>& smallImageKey = {},
                               bool hasStartTimestamp = false, double endTimestamp = 0,
                               const std::optional<std::string>& largeImageKey = {});
    static void updatePresence();

    static void addLuaCallbacks(const Ref<LuaState>& lua);

private:
    static void disconnect();
    static std::string clientID_;
    static Function<void()> shutdown_;
};
