// An HTTP request for scripts; C++ code uses net/HttpClient.h. The game waits for the response.
#pragma once

#include "core/core.h"

class Http : public Object {
public:
    static const Class& classTable();
    void init(std::string url) { this->url = std::move(url); }

    // setHeader() replaces earlier headers of the same name, and addHeader() keeps them.
    Ref<Http> setHeader(const std::string& name, const std::string& value);
    Ref<Http> addHeader(const std::string& name, const std::string& value);
    // Sent as part of the address, or as the content of a POST request.
    Ref<Http> setParameter(const std::string& name, const std::string& value);
    // Calls either `onData` or `onError` before it returns. Gives up after five seconds.
    void request(bool post = false);

    std::string url;
    Function<void(std::string)> onData, onError;

private:
    using Pairs = std::vector<std::pair<std::string, std::string>>;
    Pairs headers_, parameters_;
};
