#include "presence/Presence.h"
#include "core/Background.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <thread>
#include <unistd.h>

namespace {
// Plays the part of Discord at the other end of the socket.
class Client {
public:
    Client() {
        std::string pattern = testing::TempDir() + "presence-XXXXXX";
        folder = mkdtemp(pattern.data());
        setenv("XDG_RUNTIME_DIR", folder.c_str(), 1);
        sockaddr_un address = {};
        address.sun_family = AF_UNIX;
        std::strcpy(address.sun_path, (folder + "/discord-ipc-3").c_str());
        listener_ = socket(AF_UNIX, SOCK_STREAM, 0);
        EXPECT_EQ(bind(listener_, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
        listen(listener_, 1);
    }
    ~Client() {
        close(socket_);
        close(listener_);
        std::filesystem::remove_all(folder);
    }
    void meet() { socket_ = accept(listener_, nullptr, nullptr); }
    // Returns the kind and the text of the next message.
    std::string hear() {
        pollfd waiting = {socket_, POLLIN, 0};
        std::uint32_t head[2];
        if (poll(&waiting, 1, 2000) != 1 || read(socket_, head, sizeof head) != sizeof head) return "nothing";
        std::string text(head[1], 0);
        EXPECT_EQ(read(socket_, text.data(), text.size()), ssize_t(text.size()));
        return std::to_string(head[0]) + " " + text;
    }
    void say(std::uint32_t kind, const std::string& text) {
        const std::uint32_t head[] = {kind, std::uint32_t(text.size())};
        // In two pieces, because a socket may split a message.
        EXPECT_EQ(write(socket_, head, sizeof head), ssize_t(sizeof head));
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        EXPECT_EQ(write(socket_, text.data(), text.size()), ssize_t(text.size()));
    }
    void leave() { shutdown(socket_, SHUT_RDWR); }

private:
    std::string folder;
    int listener_, socket_ = -1;
};

void waitFor(const std::string& log) {
    for (int i = 0; i < 1000 && log.empty(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        takeResults();
    }
}

TEST(Presence, TellsTheClientWhatThePlayerDoes) {
    Client client;
    Presence presence;
    std::string log;
    presence.update({.details = "A \"song\"",
                     .state = "Paused",
                     .largeImageKey = "icon",
                     .startTimestamp = 1'800'000'000});
    presence.start(
        "42", {.ready = [&](auto user, auto number) { log += "ready " + user + "#" + number; },
               .disconnected = [&](int code, auto text) { log += std::to_string(code) + " " + text; },
               .errored = [&](int code, auto text) { log += "error " + std::to_string(code) + " " + text; }});
    client.meet();
    EXPECT_EQ(client.hear(), R"(0 {"v":1,"client_id":"42"})");
    client.say(
        1,
        R"({"cmd":"DISPATCH","evt":"READY","data":{"v":1,"user":{"username":"kim","discriminator":"0"}}})");
    waitFor(log);
    EXPECT_EQ(std::exchange(log, ""), "ready kim#0");
    const std::string pid = std::to_string(getpid());
    EXPECT_EQ(
        client.hear(),
        R"(1 {"cmd":"SET_ACTIVITY","nonce":"1","args":{"pid":)" + pid +
            R"(,"activity":{"state":"Paused","details":"A \"song\"","timestamps":{"start":1800000000},)" +
            R"("assets":{"large_image":"icon"}}}})");
    client.say(1, R"({"evt":"ERROR","data":{"code":4000,"message":"bad"}})");
    waitFor(log);
    EXPECT_EQ(std::exchange(log, ""), "error 4000 bad");
    // If a script changes the status several times in quick succession, only the last one is sent. A text
    // that is too long is cut between two letters.
    for (const char* state : {"one", "two", "three"})
        presence.update({.details = std::string(127, 'x') + "é", .state = state});
    EXPECT_TRUE(client.hear().ends_with(R"({"state":"three","details":")" + std::string(127, 'x') + "\"}}}"));
    client.say(3, "{}");
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    takeResults();
    EXPECT_EQ(client.hear(), "4 {}");
    client.leave();
    waitFor(log);
    EXPECT_EQ(log, "1 The connection was closed");
}

TEST(Presence, DoesNothingWithoutAClient) {
    setenv("XDG_RUNTIME_DIR", "/nowhere", 1);
    Presence presence;
    presence.start("42", {});
    presence.update({.state = "Alone"});
    presence.stop();
    presence.update({.state = "Gone"});
}
}
