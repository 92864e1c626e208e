#include "flixel/system/frontEnds/LogFrontEnd.h"

#include "core/Log.h"

#include <unordered_set>

const Class& LogFrontEnd::classTable() {
    using Me = LogFrontEnd;
    static const Class& table = define<Me, Object>("flixel.system.frontEnds.LogFrontEnd")
                                    .method("add", &Me::add)
                                    .method("notice", &Me::notice)
                                    .method("warn", &Me::warn)
                                    .method("error", &Me::error)
                                    .method("advanced", &Me::advanced, {"NOTICE", false});
    return table;
}

void LogFrontEnd::add(const Value& data) { traceLine(data.toText()); }
void LogFrontEnd::notice(const Value& data) { advanced(data); }
void LogFrontEnd::warn(const Value& data) { traceWarning(data.toText()); }
void LogFrontEnd::error(const Value& data) { traceError(data.toText()); }

void LogFrontEnd::advanced(const Value& data, const std::string& level, bool fireOnce) {
    static auto& fired = *new std::unordered_set<std::string>;
    const std::string line = "[" + level + "] " + data.toText();
    if (fireOnce && !fired.insert(line).second) return;
    traceLine(line);
}
