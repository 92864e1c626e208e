// An error in a script, with the line where it happened.
#pragma once

#include "core/Error.h"

class ScriptError final : public ThrownValue {
public:
    ScriptError(Value thrown, std::string file, int line);
    // "file:line: message"
    const char* what() const noexcept override { return text_.c_str(); }
    std::string message() const;
    // Returns the message as "file:line: message". Line 0 means that the line isn't known, and is left out.
    static std::string withPosition(const std::string& message, const std::string& file, int line);

    const std::string file;
    const int line;

private:
    std::string text_;
};
