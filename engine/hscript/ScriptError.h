// An error on its way out of a script: what was thrown, and the line where it happened.
#pragma once

#include "core/Error.h"

class ScriptError final : public ThrownValue {
public:
    ScriptError(Value thrown, std::string file, int line);
    // "file:line: message"
    const char* what() const noexcept override { return text_.c_str(); }
    std::string message() const;

    const std::string file;
    const int line;

private:
    std::string text_;
};
