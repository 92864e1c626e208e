// Shows in the player's chat client what he is doing in the game. Without that client on the machine
// everything succeeds and does nothing.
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
    // Called on the main thread, in the step that takes in results.
    struct Events {
        std::function<void(std::string user, std::string discriminator)> ready;
        std::function<void(int code, std::string message)> disconnected, errored;
    };

    Presence();
    ~Presence();
    // With the id under which the client knows the game's pictures. Starts anew when it runs already.
    void start(const std::string& applicationId, Events events);
    void stop();
    // Kept, and shown as soon as there is a connection.
    void update(const Activity& activity);

private:
    struct Link;
    void send();
    Activity activity_;
    bool hasActivity_ = false;
    std::shared_ptr<Link> link_;
};
