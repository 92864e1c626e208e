// Runs compiled functions. All scripts share one machine, because they can call each other.
#pragma once

#include "core/Map.h"

#include <span>
#include <string>

class Interp;
class ScriptFunction;

class ScriptMachine {
public:
    // Calls a script function. Exceptions that are thrown inside it reach the caller as a ScriptError.
    static Value run(ScriptFunction& function, std::span<const Value> arguments);
    // Calls a function of any kind. Its errors are thrown to the caller, also those of script functions,
    // which would otherwise report them and return null.
    static Value call(const Value& function, std::span<const Value> arguments);

    // The line of the script that is running now.
    struct Position {
        std::string file;
        int line = 0;
    };
    static Position position();
    // The local variables of the running function, or none if the function belongs to another interpreter.
    static Map locals(const Interp& interp);

    // Whether the script function that is called next should throw its errors to the caller. Otherwise it
    // reports them and returns null.
    static inline bool passesErrors = false;

private:
    struct Frame;
    struct Running;
    static Value loop(Frame* entry);
    static bool catchError(const std::exception& error, Frame* entry);
    static inline Frame* currentFrame_ = nullptr;
};
