// What the engine throws, and what scripts throw.
#pragma once

#include "core/Value.h"

#include <exception>
#include <vector>

// An error of our own: a message and the place where it was thrown.
class Error : public std::exception {
public:
    explicit Error(std::string message);
    const char* what() const noexcept override { return message_.c_str(); }
    const std::string& message() const { return message_; }

    struct Frame {
        std::string function, file;
        int line = 0;
    };
    // Innermost first; only frames whose source is known. Resolved when asked for.
    std::vector<Frame> stack() const;

private:
    std::string message_;
    std::vector<void*> addresses_;
};

// Any other value that was thrown by a script.
class ThrownValue : public std::exception {
public:
    explicit ThrownValue(Value thrown) : value(std::move(thrown)), text_(value.toText()) {}
    const char* what() const noexcept override { return text_.c_str(); }
    Value value;

private:
    std::string text_;
};

// What was caught, as a script sees it: the thrown value itself, or a record of `message` and `stack`.
Value thrownValue(const std::exception& error);
