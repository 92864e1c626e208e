#include "net/HttpClient.h"

#include "core/Error.h"
#include "net/Url.h"

#include <curl/curl.h>
#include <openssl/crypto.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>

namespace {
using Clock = std::chrono::steady_clock;
constexpr std::size_t largestBody = 64 << 20;
constexpr long mostRedirections = 10;
constexpr int pollInterval = 50; // milliseconds between checks of `stop`

Clock::time_point after(double seconds) {
    return Clock::now() + std::chrono::milliseconds(std::int64_t(seconds * 1000));
}

void checkHeaders(const HttpRequest& request) {
    for (const auto& [name, value] : request.headers)
        if (name.empty() || name.find_first_of(" :\r\n") != std::string::npos ||
            value.find_first_of("\r\n") != std::string::npos)
            throw Error("Not a valid header: \"" + name + "\"");
}

class Transfer {
public:
    Transfer(const HttpRequest& request, const HttpReceiver& receive)
        : url_(Url::parse(request.url)), request_(request), receive_(receive),
          deadline_(after(request.timeout)) {
        for (const auto& [name, value] : request.headers) {
            // libcurl leaves out a header without a value, unless it's written with a semicolon.
            const std::string line = value.empty() ? name + ";" : name + ": " + value;
            headers_ = curl_slist_append(headers_, line.c_str());
        }

        set(CURLOPT_URL, url_.address.c_str());
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_REDIR_PROTOCOLS_STR, url_.secure ? "https" : "http,https");
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, mostRedirections);
        set(CURLOPT_FAILONERROR, 1L);
        set(CURLOPT_HTTPHEADER, headers_);
        if (request.isPost) {
            set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
            set(CURLOPT_POSTFIELDS, request.body.c_str());
        }
        if (const char* certificates = std::getenv("SSL_CERT_FILE")) set(CURLOPT_CAINFO, certificates);
        if (url_.isThisMachine()) set(CURLOPT_PROXY, "");
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_QUICK_EXIT, 1L); // don't wait for a name lookup that is still running
        set(CURLOPT_ERRORBUFFER, reason_);
        set(CURLOPT_WRITEFUNCTION, &Transfer::pass);
        set(CURLOPT_WRITEDATA, this);
        curl_multi_add_handle(all_, easy_);
    }
    ~Transfer() {
        curl_multi_remove_handle(all_, easy_);
        curl_easy_cleanup(easy_);
        curl_multi_cleanup(all_);
        curl_slist_free_all(headers_);
    }
    Transfer(const Transfer&) = delete;

    void run(const std::atomic<bool>& stop) {
        for (int running = 1;;) {
            curl_multi_perform(all_, &running);
            if (!running) break;
            if (stop) throw Error("The transfer was cancelled");
            if (Clock::now() > deadline_) throw Error(url_.host + " doesn't answer");
            curl_multi_poll(all_, nullptr, 0, pollInterval, nullptr);
        }
        int left = 0;
        if (const CURLMsg* end = curl_multi_info_read(all_, &left)) check(end->data.result);
    }

private:
    template<class T> void set(CURLoption option, T value) { curl_easy_setopt(easy_, option, value); }

    static std::size_t pass(char* data, std::size_t, std::size_t size, void* self) {
        return static_cast<Transfer*>(self)->take(std::string_view(data, size)) ? size : CURL_WRITEFUNC_ERROR;
    }
    bool take(std::string_view piece) {
        curl_off_t total = 0;
        curl_easy_getinfo(easy_, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &total);
        try {
            receive_(piece, std::uint64_t(std::max<curl_off_t>(total, 0)));
        } catch (...) { // exceptions must not pass through libcurl
            refusal_ = std::current_exception();
            return false;
        }
        if (request_.idleTimeout > 0) deadline_ = after(request_.idleTimeout);
        return true;
    }

    void check(CURLcode result) {
        if (refusal_) std::rethrow_exception(refusal_);
        if (result == CURLE_OK) return;
        if (result == CURLE_HTTP_RETURNED_ERROR) {
            long status = 0;
            curl_easy_getinfo(easy_, CURLINFO_RESPONSE_CODE, &status);
            throw Error("Http Error #" + std::to_string(status));
        }
        if (result == CURLE_TOO_MANY_REDIRECTS) throw Error("Too many redirects");
        if (result == CURLE_PARTIAL_FILE) throw Error("The connection ended too early");
        const std::string reason = *reason_ ? reason_ : curl_easy_strerror(result);
        if (result == CURLE_PEER_FAILED_VERIFICATION)
            throw Error("The certificate of " + url_.host + " is not valid: " + reason);
        throw Error(reason);
    }

    const Url url_;
    const HttpRequest& request_;
    const HttpReceiver& receive_;
    Clock::time_point deadline_;
    std::exception_ptr refusal_; // what the receiver has thrown
    CURL* easy_ = curl_easy_init();
    CURLM* all_ = curl_multi_init();
    curl_slist* headers_ = nullptr;
    char reason_[CURL_ERROR_SIZE] = "";
};
}

void fetch(const HttpRequest& request, const HttpReceiver& receive, const std::atomic<bool>& stop) {
    static const bool hasStarted = [] {
        // By default, OpenSSL frees its data when the program ends, even if a thread is still using it.
        OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);
        return curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK;
    }();
    if (!hasStarted) throw Error("Could not start the network library");
    checkHeaders(request);
    Transfer(request, receive).run(stop);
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
