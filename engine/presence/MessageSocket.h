// Messages to and from another program on this machine, over a local socket: each is a number that says what
// it is, its length, both 32 bits long, and a text. A thread of its own tries to connect and listens.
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

    // Takes the first of the paths at which someone answers, else tries again after some seconds; so it does,
    // too, when the connection is lost. `greeting` is sent first. `receive` gets what arrives and `lose` runs
    // after a lost connection, both on the socket's thread.
    MessageSocket(std::vector<std::string> paths, Message greeting, std::function<void(Message)> receive,
                  std::function<void()> lose);
    ~MessageSocket();
    // Once a second at most, and then only the newest of each kind. Without a connection it is dropped.
    void send(Message message);

private:
    struct State;
    std::unique_ptr<State> state_;
};
