// Runs compiled functions. There is one for all scripts, since they call each other.
#pragma once

#include "core/Map.h"

#include <span>
#include <string>

class Interp;
class ScriptFunction;

class ScriptMachine {
public:
    // Throws a ScriptError for whatever is thrown inside.
    static Value run(ScriptFunction& function, std::span<const Value> arguments);
    // Calls any function on behalf of a script: its error comes back to the caller.
    static Value call(const Value& function, std::span<const Value> arguments);

    // Where the innermost script is right now.
    struct Position {
        std::string file;
        int line = 0;
    };
    static Position position();
    // The variables of the innermost function, when it runs in this interpreter.
    static Map locals(const Interp& interp);

    // Whether a script waits for the outcome of the function that is called now, errors included.
    static inline bool passesErrors = false;

private:
    struct Frame;
    struct Running;
    static Value loop(Frame* entry);
    static bool catchError(const std::exception& error, Frame* entry);
    static inline Frame* frame_ = nullptr;
};
