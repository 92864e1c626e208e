// A request that is answered before the call returns.
#pragma once

#include "core/core.h"

class Http : public Object {
public:
    static const Class& classTable();
    void init(std::string url) { this->url = std::move(url); }

    // Replaces an earlier value of that name; `addHeader` keeps it.
    Ref<Http> setHeader(const std::string& name, const std::string& value);
    Ref<Http> addHeader(const std::string& name, const std::string& value);
    // Part of the address, or of the content when posted.
    Ref<Http> setParameter(const std::string& name, const std::string& value);
    // Calls exactly one of `onData` and `onError`. Gives up after five seconds.
    void request(bool post = false);

    std::string url;
    Function<void(std::string)> onData, onError;

private:
    using Pairs = std::vector<std::pair<std::string, std::string>>;
    Pairs headers_, parameters_;
};
