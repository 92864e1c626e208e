// Shows in the player's chat client what they are doing in the game. Without a chat client, this does
// nothing.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

class MessageSocket;

class Presence {
public:
    struct Activity {
        std::string details = {}, state = {};
        std::string largeImageKey = {}, largeImageText = {}, smallImageKey = {};
        std::int64_t startTimestamp = 0, endTimestamp = 0; // seconds since 1970, 0 for none
    };
    // Called on the main thread, by takeResults().
    struct Events {
        std::function<void(std::string user, std::string discriminator)> ready;
        std::function<void(int code, std::string message)> disconnected, errored;
    };

    Presence();
    ~Presence();
    // Connects to the chat client, which knows the game and its pictures by `applicationId`. Replaces an
    // earlier connection.
    void start(const std::string& applicationId, Events events);
    void stop();
    // Shows this activity now, or as soon as there is a connection.
    void update(const Activity& activity);

private:
    struct Link;
    void send();
    Activity activity_;
    bool hasActivity_ = false;
    std::shared_ptr<Link> link_;
};
