#include "hscript/ScriptError.h"

ScriptError::ScriptError(Value thrown, std::string file, int line)
    : ThrownValue(std::move(thrown)), file(std::move(file)), line(line),
      text_(this->file + ":" + std::to_string(line) + ": " + message()) {}

std::string ScriptError::message() const { return value.toText(); }
