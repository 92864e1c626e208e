/*
 * Tells the chat client over its local socket what the player is doing. update() stores the
 * activity, and send() passes it on as a JSON command once the client has reported READY. Messages
 * from the client arrive on the socket's thread and are posted to the main thread, where
 * Link::take() answers them and calls the event handlers. After a reconnection, the next READY
 * sends the stored activity again.
 */
#include "presence/Presence.h"

#include "core/Background.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Unicode.h"
#include "core/core.h"
#include "haxe/format/JsonPrinter.h"
#include "presence/MessageSocket.h"

#include <cstdlib>
#include <unistd.h>

namespace {
// These numbers are sent as the kind of a message, so the order matters: Handshake is 0 and Pong
// is 4.
enum Kind : std::uint32_t { Handshake, Frame, Close, Ping, Pong };

// Where the chat client's socket may be: the folder depends on how the client was installed.
std::vector<std::string> socketPaths() {
    // The first of these variables that is set and not empty decides; /tmp is used when there is
    // none.
    std::string folder = "/tmp";
    for (const char* name : {"XDG_RUNTIME_DIR", "TMPDIR", "TMP", "TEMP"})
        if (const char* value = std::getenv(name); value && *value) {
            folder = value;
            break;
        }
    std::vector<std::string> paths;
    // Gives 30 paths, ten for each place. With the folder /run/user/1000, the first is
    // /run/user/1000/discord-ipc-0.
    for (const char* place : {"/", "/app/com.discordapp.Discord/", "/snap.discord/"})
        for (int i = 0; i < 10; ++i) paths.push_back(folder + place + "discord-ipc-" + std::to_string(i));
    return paths;
}

// Leaves out an empty text and cuts a long one, because the chat client refuses empty texts and texts of more
// than 128 bytes.
void setText(const Record& record, const char* name, const std::string& text) {
    constexpr std::size_t longest = 128; // bytes
    std::size_t length = 0;
    while (length < text.size()) {
        // Goes forward by whole code points, so that the cut never splits one. After 127 bytes, a
        // character of 2 bytes would reach 129, so the text ends at 127.
        const std::size_t next = firstCodePoint(std::string_view(text).substr(length)).bytes;
        if (length + next > longest) break;
        length += next;
    }
    if (length > 0) record.set(name, text.substr(0, length));
}

void setTime(const Record& record, const char* name, std::int64_t seconds) {
    if (seconds != 0) record.set(name, double(seconds));
}

std::string command(const Presence::Activity& activity) {
    const Record timestamps, assets, shown, arguments, whole;
    setTime(timestamps, "start", activity.startTimestamp);
    setTime(timestamps, "end", activity.endTimestamp);
    setText(assets, "large_image", activity.largeImageKey);
    setText(assets, "large_text", activity.largeImageText);
    setText(assets, "small_image", activity.smallImageKey);
    setText(shown, "state", activity.state);
    setText(shown, "details", activity.details);
    // Groups without any entry are left out altogether.
    if (timestamps.size() > 0) shown.set("timestamps", timestamps);
    if (assets.size() > 0) shown.set("assets", assets);
    arguments.set("pid", int(getpid()));
    arguments.set("activity", shown);
    // Gives each command a different nonce. It has no lock, so commands must be built on one
    // thread only.
    static int count = 0;
    whole.set("cmd", "SET_ACTIVITY");
    whole.set("nonce", std::to_string(++count));
    whole.set("args", arguments);
    return jsonText(whole);
}
}

// The connection from start() to stop(). The socket's thread has only a weak pointer to this link and
// passes all messages to the main thread.
struct Presence::Link {
    Presence& presence;
    Events events;
    bool isReady = false;
    std::unique_ptr<MessageSocket> socket;

    void take(const MessageSocket::Message& message);
    // Serves both a Close message and a lost socket. `isReady` is cleared before the handler runs,
    // so an update() from the handler is stored but not sent.
    void lose(int code, const std::string& reason) {
        isReady = false;
        if (events.disconnected) events.disconnected(code, reason);
    }
};

void Presence::Link::take(const MessageSocket::Message& message) {
    // A ping is answered with its own text, without parsing it.
    if (message.kind == Ping) return socket->send({Pong, message.text});
    Value content;
    try {
        content = parseJson(message.text);
    } catch (const Error& error) {
        // A message that can't be parsed is skipped, and the connection stays open.
        return traceWarning("Presence: " + error.message());
    }
    const auto text = [](const Value& from, const char* name) { return from.get(name).to<std::string>(); };
    if (message.kind == Close) return lose(content.get("code").toInt(), text(content, "message"));
    const Value data = content.get("data");
    const std::string event = text(content, "evt");
    if (event == "ERROR" && events.errored) events.errored(data.get("code").toInt(), text(data, "message"));
    if (event != "READY") return;
    isReady = true;
    // Sends an activity that was set before the client was ready.
    presence.send();
    const Value user = data.get("user");
    // Comes last, because the handler may call stop(), which removes the socket. The posted
    // function still holds the link until this returns.
    if (events.ready) events.ready(text(user, "username"), text(user, "discriminator"));
}

Presence::Presence() = default;
Presence::~Presence() { stop(); }

void Presence::start(const std::string& applicationId, Events events) {
    stop();
    // Made without a socket at first, because the socket's callbacks need a weak pointer to the
    // finished link.
    link_ = std::make_shared<Link>(Link{*this, std::move(events), false, nullptr});
    // A strong pointer would form a circle, as the link owns the socket and the socket owns the
    // callbacks. Messages posted before stop() but handled after it find no link and are dropped.
    const std::weak_ptr<Link> link = link_;
    const Record greeting = {{"v", 1}, {"client_id", applicationId}};
    link_->socket = std::make_unique<MessageSocket>(
        socketPaths(), MessageSocket::Message{Handshake, jsonText(greeting)},
        [link](const MessageSocket::Message& message) {
            post([link, message] {
                if (const auto target = link.lock()) target->take(message);
            });
        },
        [link] {
            post([link] {
                const auto target = link.lock();
                // After a Close message, `isReady` is already false, so the same loss isn't
                // reported twice. A connection that ends before READY isn't reported either.
                if (target && target->isReady) target->lose(1, "The connection was closed");
            });
        });
}

void Presence::stop() {
    // Close the socket now. Deleting the link isn't enough: if an event handler calls stop(), the link exists
    // until the handler returns.
    if (link_) link_->socket = nullptr;
    link_ = nullptr;
}

void Presence::update(const Activity& activity) {
    activity_ = activity;
    hasActivity_ = true;
    send();
}

void Presence::send() {
    // Before READY, nothing is queued: the activity waits in `activity_`. Later, a newer Frame
    // replaces one still waiting in the socket's queue.
    if (hasActivity_ && link_ && link_->isReady) link_->socket->send({Frame, command(activity_)});
}
