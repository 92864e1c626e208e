#include "backend/VersionFile.h"

#include "backend/CoolUtil.h"
#include "core/Background.h"
#include "core/Unicode.h"
#include "net/HttpClient.h"

#include <algorithm>

const std::string VersionFile::address = UPDATE_ADDRESS;

void VersionFile::fetch(Function<void(std::string)> onData, Function<void(std::string)> onError) {
    struct Answer {
        std::string text, error;
    };
    const auto ask = []() -> Answer {
        try {
            HttpRequest request;
            request.url = address;
            return {::fetch(request), ""};
        } catch (const std::exception& error) {
            return {"", error.what()};
        }
    };
    background(ask, [onData, onError](const Answer& answer) {
        if (answer.error.empty())
            onData(answer.text);
        else
            onError(answer.error);
    });
}

std::optional<std::string> VersionFile::versionIn(const std::string& text) {
    constexpr std::size_t longest = 64;
    const std::string line = CoolUtil::trim(text.substr(0, text.find('\n')));
    const bool isPrintable = std::ranges::none_of(line, [](unsigned char c) { return c < ' ' || c == 127; });
    if (line.empty() || line.size() > longest || line.find('<') != line.npos || !isPrintable) return {};
    return line;
}
