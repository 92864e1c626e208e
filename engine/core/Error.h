// The exceptions that the engine and scripts throw.
#pragma once

#include "core/Value.h"

#include <exception>
#include <vector>

// An error of the engine: a message and the call stack.
class Error : public std::exception {
public:
    explicit Error(std::string message);
    const char* what() const noexcept override { return message_.c_str(); }
    const std::string& message() const { return message_; }

    struct Frame {
        std::string function, file;
        int line = 0;
    };
    // Innermost function first; functions without debug information are left out. The names and lines are
    // looked up here, not when the error is thrown.
    std::vector<Frame> stack() const;

private:
    std::string message_;
    std::vector<void*> addresses_;
};

// Carries a value that a script has thrown, such as a text.
class ThrownValue : public std::exception {
public:
    explicit ThrownValue(Value thrown) : value(std::move(thrown)), text_(value.toText()) {}
    const char* what() const noexcept override { return text_.c_str(); }
    Value value;

private:
    std::string text_;
};

// An error as scripts see it. Converted to text, it is the message.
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

// Converts a caught C++ exception to a value for scripts: the value that a script threw, or else an
// Exception.
Value thrownValue(const std::exception& error);
