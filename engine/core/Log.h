// What the program says while it runs: on the terminal, and kept for whoever asks later.
#pragma once

#include <string>
#include <string_view>

// "file:line: text" on standard output.
void trace(std::string_view text, const char* file = __builtin_FILE(), int line = __builtin_LINE());
// The same, but each text only once in the life of the program.
void traceOnce(std::string_view text, const char* file = __builtin_FILE(), int line = __builtin_LINE());
// "[WARN] text" and "[ERROR] text" on standard error.
void traceWarning(std::string_view text);
void traceError(std::string_view text);
// A line as it stands, on standard output.
void traceLine(std::string_view line);

// The latest lines, oldest first, each with its line break.
std::string traceLog();
void clearTraceLog();
