/*
 * Runs the connection on a thread that connects, exchanges messages and sleeps in poll() until
 * there is something to do. send() only puts a message into the queue and wakes the thread through
 * an eventfd. The queue is shared and guarded by a mutex, while the socket and the received bytes
 * belong to the thread alone. The destructor wakes the thread in the same way and waits for its
 * end.
 */
#include "presence/MessageSocket.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <mutex>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <thread>
#include <unistd.h>

namespace {
using Clock = std::chrono::steady_clock;
constexpr std::chrono::seconds retryAfter{15};  // between attempts to connect
constexpr std::chrono::seconds sendInterval{1}; // messages are collected, and sent once per interval
constexpr std::uint32_t longest = 64 << 10;     // bytes of a message

int connectTo(const std::string& path) {
    sockaddr_un address = {};
    address.sun_family = AF_UNIX;
    // One byte must remain for the zero that ends the path.
    if (path.size() >= sizeof address.sun_path) return -1;
    std::memcpy(address.sun_path, path.c_str(), path.size());
    const int file = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    if (file >= 0 && connect(file, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0) return file;
    if (file >= 0) close(file);
    return -1;
}
}

struct MessageSocket::State {
    // The constructor fills the first four members by position, so their order must match it.
    std::vector<std::string> paths;
    Message greeting;
    std::function<void(Message)> receive;
    std::function<void()> lose;

    // Non-blocking, so that the loop in wait() that empties it can end.
    const int wake = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    std::atomic<bool> stopping = false;
    std::mutex mutex = {};
    std::vector<Message> outgoing = {};
    Clock::time_point nextSend = {};
    int file = -1;
    std::string incoming = {};
    std::thread thread = {};

    void run() {
        while (!stopping) {
            connect();
            if (file >= 0) {
                while (exchange() && !stopping) wait(untilNextSend());
                close(file);
                file = -1;
                // Half a message left from the old connection would be taken for the head of the
                // first message of the next one.
                incoming.clear();
                // Not called when the destructor ends the connection.
                if (!stopping) lose();
            }
            // In a loop, because wait() returns early when send() is called.
            const auto end = Clock::now() + retryAfter;
            while (!stopping && Clock::now() < end) wait(millisecondsTo(end));
        }
    }
    // Rounds up: 0.4 ms rounded down to 0 would make the waiting loops spin until the time is
    // reached.
    static int millisecondsTo(Clock::time_point time) {
        return std::max(0, int(std::chrono::ceil<std::chrono::milliseconds>(time - Clock::now()).count()));
    }
    int untilNextSend() {
        const std::lock_guard lock(mutex);
        // With -1, poll() waits without a limit, until the other program writes or send() wakes
        // it.
        return outgoing.empty() ? -1 : millisecondsTo(nextSend);
    }
    void wait(int milliseconds) {
        // Without a connection, only `wake` is polled.
        pollfd polled[] = {{wake, POLLIN, 0}, {file, POLLIN, 0}};
        poll(polled, file < 0 ? 1 : 2, milliseconds);
        std::uint64_t count;
        // Resets the counter; otherwise the next poll() would return at once.
        while (read(wake, &count, sizeof count) > 0) {}
    }
    void connect() {
        for (std::size_t i = 0; i < paths.size() && file < 0; ++i) file = connectTo(paths[i]);
        const std::lock_guard lock(mutex);
        // Drops what was queued without a connection, so the greeting is the first message in the
        // queue.
        outgoing.clear();
        if (file >= 0) outgoing.push_back(greeting);
    }
    // Sends the waiting messages, but not before `nextSend`, and receives new ones. False when the connection
    // is lost.
    bool exchange() {
        std::vector<Message> messages;
        if (Clock::now() >= nextSend) {
            const std::lock_guard lock(mutex);
            // Taking the whole queue keeps the lock short, so that send() never waits for the
            // socket.
            messages.swap(outgoing);
        }
        // Moves on only when something is sent. After a quiet time, the next message therefore
        // goes out immediately.
        if (!messages.empty()) nextSend = Clock::now() + sendInterval;
        for (const Message& message : messages) {
            const std::uint32_t head[] = {message.kind, std::uint32_t(message.text.size())};
            const std::string data =
                std::string(reinterpret_cast<const char*>(head), sizeof head) + message.text;
            // Messages are short. If the socket can't take a whole message, the other program has stopped
            // reading.
            if (::send(file, data.data(), data.size(), MSG_NOSIGNAL) != ssize_t(data.size())) return false;
        }
        char data[4096];
        ssize_t count;
        while ((count = recv(file, data, sizeof data, 0)) > 0) incoming.append(data, std::size_t(count));
        // A count of 0 means that the other side has closed. EAGAIN only means that there is
        // nothing more to read now.
        const bool isOpen = count < 0 && (errno == EAGAIN || errno == EINTR);
        std::uint32_t head[2];
        while (incoming.size() >= sizeof head) {
            std::memcpy(head, incoming.data(), sizeof head);
            // Such a length can't be waited for, and the start of the next message is unknown, so
            // the connection is given up.
            if (head[1] > longest) return false;
            // A text of 5 bytes needs 13 with its head. If only 10 have arrived, they stay in
            // `incoming` until the next call.
            if (incoming.size() < sizeof head + head[1]) break;
            receive({head[0], incoming.substr(sizeof head, head[1])});
            incoming.erase(0, sizeof head + head[1]);
        }
        // Returned only now, so that messages which arrived just before the end are still
        // delivered.
        return isOpen;
    }
};

MessageSocket::MessageSocket(std::vector<std::string> paths, Message greeting,
                             std::function<void(Message)> receive, std::function<void()> lose)
    : state_(new State{std::move(paths), std::move(greeting), std::move(receive), std::move(lose)}) {
    // Started last, when the state is complete. The plain pointer stays valid because the
    // destructor joins the thread before the state is deleted. The destructor must therefore not
    // run on this thread, for example from `receive`.
    state_->thread = std::thread([state = state_.get()] { state->run(); });
}

MessageSocket::~MessageSocket() {
    // Set before the wake-up, or the thread could check it too early and go back to sleep.
    state_->stopping = true;
    eventfd_write(state_->wake, 1);
    state_->thread.join();
    if (state_->wake >= 0) close(state_->wake);
}

void MessageSocket::send(Message message) {
    {
        const std::lock_guard lock(state_->mutex);
        std::erase_if(state_->outgoing, [&](const Message& older) { return older.kind == message.kind; });
        state_->outgoing.push_back(std::move(message));
    }
    // The thread may be waiting without a limit and must work out its next sending time.
    eventfd_write(state_->wake, 1);
}
