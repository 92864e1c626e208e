// An error on its way out of a script: what was thrown, and the line where it happened.
#pragma once

#include "core/Error.h"

class ScriptError final : public ThrownValue {
public:
    ScriptError(Value thrown, std::string file, int line);
    // "file:line: message"
    const char* what() const noexcept override { return text_.c_str(); }
    std::string message() const;
    // The same for any message. Line 0: no special one.
    static std::string placed(const std::string& message, const std::string& file, int line);

    const std::string file;
    const int line;

private:
    std::string text_;
};
