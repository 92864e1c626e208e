// Fetches an address over http or https. These functions wait for the answer. Any thread may call them,
// because they use only plain data. Environment variables such as https_proxy set a proxy.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct HttpRequest {
    std::string url;
    std::vector<std::pair<std::string, std::string>> headers;
    bool isPost = false;
    std::string body;   // of a post
    double timeout = 5; // seconds for the whole request, including name lookup and redirects
    // Seconds. If above 0, this replaces `timeout` as soon as data arrives. The request may then take any
    // time, but it fails when no data has come for this long.
    double idleTimeout = 0;
};

// Called with each piece of the content. `total` is the length of the whole content in bytes, 0 when unknown.
using HttpReceiver = std::function<void(std::string_view piece, std::uint64_t total)>;

// Passes the content to `receive` piece by piece. Follows redirects, but never from an https `url` to http.
// Throws when the request fails, when the status is 400 or above ("Http Error #404"), and soon after `stop`
// becomes true.
void fetch(const HttpRequest& request, const HttpReceiver& receive, const std::atomic<bool>& stop);
// Returns the whole content. Throws if it's larger than 64 MB.
std::string fetch(const HttpRequest& request);
