// Shows in the player's chat client what he is doing.
#pragma once

#include "backend/DiscordPresence.h"

class LuaState;

class DiscordClient {
public:
    static const Class& classTable();

    static bool isInitialized;
    static Ref<DiscordPresence> presence;
    // The id under which the chat client knows the game's pictures; a mod may bring its own. "" connects to
    // nothing, all else goes on as usual.
    static const std::string _defaultID;
    static const std::string& clientID() { return clientID_; }
    // Null and "" mean the game's own.
    static std::string set_clientID(const std::optional<std::string>& id);
    static void resetClientID() { set_clientID({}); }
    // Takes the id that the present mod names, if it does.
    static void loadModRPC();

    // Once, at the start.
    static void prepare();
    // Follows the player's setting.
    static void check();
    static void initialize();
    // What ends the connection. Scripts may put another function there; null brings back ours.
    static Function<void()> shutdown();
    static void set_shutdown(Function<void()> function) { shutdown_ = function; }

    // `endTimestamp` is what is left, in milliseconds.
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
