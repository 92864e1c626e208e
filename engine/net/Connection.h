// A connection to a server, with TLS where asked for, that gives up when its time is over.
#pragma once

#include <atomic>
#include <chrono>
#include <memory>
#include <string>
#include <string_view>

struct Url;

class Connection {
public:
    using Clock = std::chrono::steady_clock;

    // All functions throw when they fail, at the deadline, or once `stop` is true.
    Connection(const Url& server, Clock::time_point deadline, const std::atomic<bool>& stop);
    ~Connection();

    void write(std::string_view data);
    // At least one byte, 0 only at the end.
    std::size_t read(char* buffer, std::size_t size);
    void setDeadline(Clock::time_point deadline);

private:
    class Socket;
    class Tls;
    std::unique_ptr<Socket> socket_;
    std::unique_ptr<Tls> tls_;
};
