#include "hscript/ScriptError.h"

ScriptError::ScriptError(Value thrown, std::string file, int line)
    : ThrownValue(std::move(thrown)), file(std::move(file)), line(line),
      text_(withPosition(message(), this->file, line)) {}

std::string ScriptError::withPosition(const std::string& message, const std::string& file, int line) {
    const std::string place = line > 0 ? file + ":" + std::to_string(line) : file;
    return place.empty() ? message : place + ": " + message;
}

std::string ScriptError::message() const { return value.toText(); }
