#include "openfl/net/URLStream.h"

#include "core/Background.h"
#include "net/HttpClient.h"
#include "openfl/events/IOErrorEvent.h"
#include "openfl/events/ProgressEvent.h"
#include "openfl/net/URLRequest.h"
#include "openfl/utils/ByteArray.h"

#include <condition_variable>
#include <mutex>
#include <thread>

namespace {
constexpr double idleTimeout = 15; // seconds without new data after which the download fails
// The download pauses when this many bytes wait for the next frame.
constexpr std::size_t mostWaiting = 768 << 10;
}

// Shared by the stream and the thread that loads.
struct URLStream::Transfer {
    std::atomic<bool> closed = false;
    std::mutex mutex;
    std::condition_variable taken;
    std::string bytes;
    std::uint64_t loaded = 0, total = 0;
    bool announced = false, ended = false; // `announced`: the main thread will soon call takeIn()
    std::string problem;

    static void run(const std::shared_ptr<Transfer>& self, const std::string& url, Weak<URLStream> stream) {
        const auto announce = [&] {
            if (!std::exchange(self->announced, true))
                post([self, stream] {
                    if (const Ref<URLStream> target = stream.lock()) target->takeIn(self);
                });
        };
        std::string problem;
        try {
            HttpRequest request;
            request.url = url;
            request.timeout = request.idleTimeout = idleTimeout;
            fetch(
                request,
                [&](std::string_view piece, std::uint64_t total) {
                    std::unique_lock lock(self->mutex);
                    self->taken.wait(lock, [&] { return self->closed || self->bytes.size() < mostWaiting; });
                    self->bytes += piece;
                    self->loaded += piece.size();
                    self->total = total;
                    announce();
                },
                self->closed);
        } catch (const std::exception& error) {
            problem = error.what();
        }
        const std::lock_guard lock(self->mutex);
        self->ended = true;
        self->problem = problem;
        announce();
    }
};

const Class& URLStream::classTable() {
    static const Class& table = define<URLStream, EventDispatcher>("openfl.net.URLStream")
                                    .constructor<>()
                                    .property("bytesAvailable", &URLStream::bytesAvailable)
                                    .method("load", &URLStream::load)
                                    .method("close", &URLStream::close)
                                    .method("readBytes", &URLStream::readBytes, {0, 0});
    return table;
}

URLStream::~URLStream() { close(); }

void URLStream::load(Ref<URLRequest> request) {
    close();
    received_.clear();
    transfer_ = std::make_shared<Transfer>();
    self_ = this;
    std::thread(Transfer::run, transfer_, request->url, Weak<URLStream>(this)).detach();
}

void URLStream::close() {
    if (!transfer_) return;
    {
        const std::lock_guard lock(transfer_->mutex);
        transfer_->closed = true;
    }
    transfer_->taken.notify_all();
    transfer_ = nullptr;
    self_ = nullptr;
}

void URLStream::takeIn(const std::shared_ptr<Transfer>& transfer) {
    if (transfer != transfer_) return;
    const Ref<URLStream> held = this;
    std::unique_lock lock(transfer->mutex);
    const bool ended = transfer->ended, grew = !transfer->bytes.empty();
    received_ += transfer->bytes;
    transfer->bytes.clear();
    transfer->announced = false;
    const double loaded = double(transfer->loaded), total = double(transfer->total);
    lock.unlock();
    transfer->taken.notify_all();

    if (grew) dispatchEvent(make<ProgressEvent>("progress", loaded, total));
    if (!ended || transfer != transfer_) return;
    close();
    if (!transfer->problem.empty()) {
        dispatchEvent(make<IOErrorEvent>("ioError", transfer->problem));
        return;
    }
    completed();
    dispatchEvent(make<Event>("complete"));
}

void URLStream::readBytes(Ref<ByteArray> target, int offset, int length) {
    if (length == 0) length = bytesAvailable();
    if (offset < 0 || length < 0 || length > bytesAvailable()) throw Error("End of file was encountered");
    const int position = target->position;
    target->position = offset;
    target->write(std::string_view(received_).substr(0, std::size_t(length)));
    target->position = position;
    received_.erase(0, std::size_t(length));
}
