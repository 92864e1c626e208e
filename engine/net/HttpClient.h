// Fetches an address over http or https. It blocks and knows no objects, so any thread may use it. The usual
// variables of the environment (https_proxy and the like) name proxies.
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
    std::string body;            // of a post
    double seconds = 5;          // for everything, name look-up and redirections included
    double secondsOfSilence = 0; // if above 0: a transfer under way may last, but not stand still for so long
};

// Takes a piece of the content; `total` is 0 when unknown.
using HttpReceiver = std::function<void(std::string_view piece, std::uint64_t total)>;

// Follows redirections, but none from a secure address to one that isn't, and hands the content on piece by
// piece. Throws when anything fails, for a status from 400 up ("Http Error #404"), and soon after `stop`
// became true.
void fetch(const HttpRequest& request, const HttpReceiver& receive, const std::atomic<bool>& stop);
// The whole content, at most 64 MB.
std::string fetch(const HttpRequest& request);
