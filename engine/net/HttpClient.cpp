#include "net/HttpClient.h"

#include "core/Error.h"
#include "net/Connection.h"
#include "net/Url.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <strings.h>

namespace {
constexpr int mostRedirections = 10;
constexpr std::size_t longestHead = 64 << 10, largestBody = 64 << 20;

bool sameName(const std::string& a, const char* b) { return strcasecmp(a.c_str(), b) == 0; }

std::string_view trimmed(std::string_view text) {
    const std::size_t first = text.find_first_not_of(" \t");
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(" \t") - first + 1);
}

std::uint64_t parseSize(std::string_view text, int base) {
    std::uint64_t size = 0;
    text = trimmed(text);
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), size, base);
    if (error != std::errc() || end != text.data() + text.size()) throw Error("The answer makes no sense");
    return size;
}

// One request and its answer.
class Exchange {
public:
    Exchange(const Url& url, const HttpRequest& request, Connection::Clock::time_point deadline,
             const std::atomic<bool>& stop)
        : connection_(url, deadline, stop), secondsOfSilence_(request.secondsOfSilence) {
        std::string head = request.method + " " + url.target + " HTTP/1.1\r\nHost: " + url.authority() +
                           "\r\nConnection: close\r\nAccept-Encoding: identity\r\n";
        for (const auto& [name, value] : request.headers) head += name + ": " + value + "\r\n";
        if (!request.body.empty() || request.method != "GET")
            head += "Content-Length: " + std::to_string(request.body.size()) + "\r\n";
        connection_.write(head + "\r\n" + request.body);
        do readHead();
        while (status >= 100 && status < 200);
    }

    int status = 0;
    std::string location;

    void readBody(const HttpReceiver& receive) {
        if (status == 204 || status == 304) return;
        if (chunked_) {
            while (const std::uint64_t size = parseSize(chunkHead(), 16)) {
                readPart(size, 0, receive);
                readLine();
            }
            while (!readLine().empty()) {}
        } else if (length_) {
            readPart(*length_, *length_, receive);
        } else {
            while (!buffer_.empty() || fill()) {
                receive(buffer_, 0);
                buffer_.clear();
            }
        }
    }

private:
    void readHead() {
        location.clear();
        length_.reset();
        const std::string first = readLine();
        if (!first.starts_with("HTTP/1.") || first.size() < 12) throw Error("The server speaks no HTTP");
        status = int(parseSize(std::string_view(first).substr(9, 3), 10));
        std::size_t size = 0;
        for (std::string line = readLine(); !line.empty(); line = readLine()) {
            if ((size += line.size()) > longestHead) throw Error("The answer makes no sense");
            const std::size_t colon = std::min(line.find(':'), line.size());
            const std::string name = line.substr(0, colon);
            const std::string_view value =
                trimmed(std::string_view(line).substr(std::min(colon + 1, line.size())));
            if (sameName(name, "Location"))
                location = value;
            else if (sameName(name, "Content-Length"))
                length_ = parseSize(value, 10);
            else if (sameName(name, "Transfer-Encoding"))
                chunked_ = !sameName(std::string(value), "identity");
        }
    }
    std::string chunkHead() {
        const std::string line = readLine();
        return line.substr(0, line.find(';'));
    }
    void readPart(std::uint64_t size, std::uint64_t total, const HttpReceiver& receive) {
        while (size > 0) {
            if (buffer_.empty() && !fill()) throw Error("The connection ended too early");
            const std::size_t count = std::min<std::uint64_t>(size, buffer_.size());
            receive(std::string_view(buffer_).substr(0, count), total);
            buffer_.erase(0, count);
            size -= count;
        }
    }
    std::string readLine() {
        std::size_t end;
        while ((end = buffer_.find('\n')) == std::string::npos) {
            if (buffer_.size() > longestHead) throw Error("The answer makes no sense");
            if (!fill()) throw Error("The connection ended too early");
        }
        std::string line = buffer_.substr(0, end);
        buffer_.erase(0, end + 1);
        if (line.ends_with('\r')) line.pop_back();
        return line;
    }
    bool fill() {
        if (secondsOfSilence_ > 0)
            connection_.setDeadline(Connection::Clock::now() +
                                    std::chrono::milliseconds(int(secondsOfSilence_ * 1000)));
        char data[32 << 10];
        const std::size_t count = connection_.read(data, sizeof data);
        buffer_.append(data, count);
        return count > 0;
    }

    Connection connection_;
    const double secondsOfSilence_;
    std::string buffer_; // received, not yet used
    std::optional<std::uint64_t> length_;
    bool chunked_ = false;
};

void checkHeaders(const HttpRequest& request) {
    for (const auto& [name, value] : request.headers)
        if (name.empty() || name.find_first_of(" :\r\n") != std::string::npos ||
            value.find_first_of("\r\n") != std::string::npos)
            throw Error("Not a valid header: \"" + name + "\"");
}
}

void fetch(const HttpRequest& given, const HttpReceiver& receive, const std::atomic<bool>& stop) {
    HttpRequest request = given;
    checkHeaders(request);
    const auto deadline = Connection::Clock::now() + std::chrono::milliseconds(int(request.seconds * 1000));
    Url url = Url::parse(request.url);
    for (int i = 0; i <= mostRedirections; ++i) {
        Exchange exchange(url, request, deadline, stop);
        const int status = exchange.status;
        if (status >= 400) throw Error("Http Error #" + std::to_string(status));
        if (status < 300 || status == 304 || exchange.location.empty()) return exchange.readBody(receive);

        const Url next = url.resolve(exchange.location);
        if (url.secure && !next.secure) throw Error("The server leads to an address that is not secure");
        if (!next.sameServer(url))
            std::erase_if(request.headers, [](const auto& header) {
                return sameName(header.first, "Authorization") || sameName(header.first, "Cookie");
            });
        if (status != 307 && status != 308) {
            request.method = "GET";
            request.body.clear();
        }
        url = next;
    }
    throw Error("The server redirects without end");
}

std::string fetch(const HttpRequest& request) {
    const std::atomic<bool> never = false;
    std::string content;
    fetch(
        request,
        [&](std::string_view piece, std::uint64_t total) {
            if (std::max<std::uint64_t>(total, content.size() + piece.size()) > largestBody)
                throw Error("The answer is too long");
            content += piece;
        },
        never);
    return content;
}
