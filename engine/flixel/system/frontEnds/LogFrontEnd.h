// Writes messages to the log. Available as `FlxG.log`.
#pragma once

#include "core/core.h"

class LogFrontEnd final : public Object {
public:
    static const Class& classTable();
    void add(const Value& data);
    void notice(const Value& data);
    void warn(const Value& data);
    void error(const Value& data);
    // Writes `level` in brackets before the message, for example "WARN" or "ERROR". With `fireOnce`, equal
    // messages are written only once.
    void advanced(const Value& data, const std::string& level = "NOTICE", bool fireOnce = false);
};
