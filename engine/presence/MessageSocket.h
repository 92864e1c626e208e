// Exchanges messages with another program on this machine through a local socket, on a thread of its own. A
// message is sent as its kind and its length, 32 bits each, followed by its text.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

class MessageSocket {
public:
    struct Message {
        std::uint32_t kind = 0;
        std::string text;
    };

    // Connects to the first path at which a program answers. If there is none, or when the connection is
    // lost, tries again after 15 seconds. `greeting` is sent first. `receive` is called for each message, and
    // `lose` when the connection is lost, both on the socket's thread.
    MessageSocket(std::vector<std::string> paths, Message greeting, std::function<void(Message)> receive,
                  std::function<void()> lose);
    ~MessageSocket();
    // Messages are sent at most once a second. Only the newest message of each kind is sent. Without a
    // connection, messages are dropped.
    void send(Message message);

private:
    struct State;
    std::unique_ptr<State> state_;
};
