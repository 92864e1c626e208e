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

// An error as scripts see it. Its text form is the message.
class Exception final : public Object {
public:
    static const Class& classTable();
    void init(std::string text) { message = std::move(text); }
    std::string toString() const override { return message; }
    // Records of `file` and `line`, innermost first.
    Value stack() const;

    std::string message;
    std::optional<Error> error;

protected:
    const Class& partClass() const override { return classTable(); }
};

// What was caught, as a script sees it: the thrown value itself, or an Exception.
Value thrownValue(const std::exception& error);
