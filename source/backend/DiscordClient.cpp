#include "backend/DiscordClient.h"

#include "backend/ClientPrefs.h"
#include "backend/LuaCallbacks.h"
#include "backend/Mods.h"
#include "core/Clock.h"
#include "core/Log.h"
#include "lime/app/Application.h"
#include "lua/LuaState.h"
#include "presence/Presence.h"

#include <chrono>

const std::string DiscordClient::_defaultID;
bool DiscordClient::isInitialized = false;
Ref<DiscordPresence> DiscordClient::presence = make<DiscordPresence>();
std::string DiscordClient::clientID_ = _defaultID;
Function<void()> DiscordClient::shutdown_;

namespace {
Presence& connection() {
    static Presence connection;
    return connection;
}
std::string connectedID;
}

const Class& DiscordClient::classTable() {
    static const Class& table = define<DiscordClient>("backend.DiscordClient")
                                    .statics("isInitialized", &isInitialized)
                                    .staticProperty("clientID", &clientID, &set_clientID)
                                    .statics("presence", &presence)
                                    .staticMethod("check", &check)
                                    .staticMethod("prepare", &prepare)
                                    .staticProperty("shutdown", &shutdown, &set_shutdown)
                                    .staticMethod("initialize", &initialize)
                                    .staticMethod("changePresence", &changePresence)
                                    .staticMethod("updatePresence", &updatePresence)
                                    .staticMethod("resetClientID", &resetClientID)
                                    .staticMethod("set_clientID", &set_clientID)
                                    .staticMethod("loadModRPC", &loadModRPC)
                                    .staticMethod("addLuaCallbacks", &addLuaCallbacks);
    return table;
}

void DiscordClient::prepare() {
    Application::current->window->onClose.add([] {
        if (isInitialized) shutdown()();
    });
}

void DiscordClient::check() {
    if (ClientPrefs::data->discordRPC)
        initialize();
    else if (isInitialized)
        shutdown()();
}

void DiscordClient::initialize() {
    // Keep an existing connection and what it shows: this is called again when the player leaves the options.
    if (isInitialized && connectedID == clientID_) return;
    if (!isInitialized) trace("Discord Client initialized");
    isInitialized = true;
    connectedID = clientID_;
    if (clientID_.empty() || Clock::isVirtual()) return;
    connection().start(
        clientID_, {.ready =
                        [](const std::string& user, const std::string& discriminator) {
                            trace("(Discord) Connected to User (" + user +
                                  (discriminator == "0" ? "" : "#" + discriminator) + ")");
                            changePresence();
                        },
                    .disconnected =
                        [](int code, const std::string& message) {
                            trace("Discord: Disconnected (" + std::to_string(code) + ": " + message + ")");
                        },
                    .errored =
                        [](int code, const std::string& message) {
                            trace("Discord: Error (" + std::to_string(code) + ": " + message + ")");
                        }});
}

void DiscordClient::disconnect() {
    isInitialized = false;
    connection().stop();
}

Function<void()> DiscordClient::shutdown() { return shutdown_ ? shutdown_ : Function<void()>(&disconnect); }

std::string DiscordClient::set_clientID(const std::optional<std::string>& id) {
    const std::string wanted = id && !id->empty() ? *id : _defaultID;
    const bool changed = std::exchange(clientID_, wanted) != wanted;
    if (changed && isInitialized) {
        shutdown()();
        initialize();
        updatePresence();
    }
    return clientID_;
}

void DiscordClient::loadModRPC() {
    const Record pack = Mods::getPack();
    const Value id = pack ? pack["discordRPC"] : Value();
    if (!id.isNull()) set_clientID(id.toText());
}

void DiscordClient::changePresence(const std::optional<std::string>& details,
                                   const std::optional<std::string>& state,
                                   const std::optional<std::string>& smallImageKey, bool hasStartTimestamp,
                                   double endTimestamp, const std::optional<std::string>& largeImageKey) {
    using namespace std::chrono;
    const double start =
        hasStartTimestamp
            ? double(duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count())
            : 0;
    presence->state = state.value_or("");
    presence->details = details.value_or("In the Menus");
    presence->smallImageKey = smallImageKey.value_or("");
    presence->largeImageKey = largeImageKey.value_or("icon");
    presence->largeImageText = "Sorvel Parlo";
    presence->startTimestamp = Value(start / 1000).toInt();
    presence->endTimestamp = endTimestamp > 0 ? Value((start + endTimestamp) / 1000).toInt() : 0;
    updatePresence();
}

void DiscordClient::updatePresence() {
    if (!isInitialized) return;
    connection().update({.details = presence->details,
                         .state = presence->state,
                         .largeImageKey = presence->largeImageKey,
                         .largeImageText = presence->largeImageText,
                         .smallImageKey = presence->smallImageKey,
                         .startTimestamp = presence->startTimestamp,
                         .endTimestamp = presence->endTimestamp});
}

void DiscordClient::addLuaCallbacks(const Ref<LuaState>& lua) {
    const Value functions = &classTable();
    LuaCallbacks::add(*lua, "changeDiscordPresence", functions.get("changePresence"));
    LuaCallbacks::add(*lua, "changeDiscordClientID", functions.get("set_clientID"));
}
