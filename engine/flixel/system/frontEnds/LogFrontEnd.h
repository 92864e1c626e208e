// `FlxG.log`: lines for whoever makes the game.
#pragma once

#include "core/core.h"

class LogFrontEnd final : public Object {
public:
    static const Class& classTable();
    void add(const Value& data);
    void notice(const Value& data);
    void warn(const Value& data);
    void error(const Value& data);
    // The level is that of a line in brackets, "WARN" or "ERROR" say. With `fireOnce` a text appears once.
    void advanced(const Value& data, const std::string& level = "NOTICE", bool fireOnce = false);
};
