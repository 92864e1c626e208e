#include "std/Date.h"

#include "std/DateTools.h"

#include <chrono>
#include <cmath>
#include <ctime>

const Class& Date::classTable() {
    static const Class& table = define<Date, Object>("Date")
                                    .constructor<int, int, int, int, int, int>()
                                    .method("getTime", &Date::getTime)
                                    .method("getFullYear", &Date::getFullYear)
                                    .method("getMonth", &Date::getMonth)
                                    .method("getDate", &Date::getDate)
                                    .method("getDay", &Date::getDay)
                                    .method("getHours", &Date::getHours)
                                    .method("getMinutes", &Date::getMinutes)
                                    .method("getSeconds", &Date::getSeconds)
                                    .method("toString", &Date::toString)
                                    .staticMethod("now", &Date::now)
                                    .staticMethod("fromTime", &Date::fromTime)
                                    .staticMethod("fromString", &Date::fromString);
    return table;
}

void Date::init(int year, int month, int day, int hour, int minute, int second) {
    std::tm parts{};
    parts.tm_year = year - 1900;
    parts.tm_mon = month;
    parts.tm_mday = day;
    parts.tm_hour = hour;
    parts.tm_min = minute;
    parts.tm_sec = second;
    parts.tm_isdst = -1;
    time_ = double(std::mktime(&parts)) * 1000;
}

Ref<Date> Date::now() {
    using namespace std::chrono;
    return fromTime(double(duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count()));
}

Ref<Date> Date::fromString(const std::string& text) {
    std::tm parts{};
    const auto fits = [&](const char* format, std::size_t length) {
        parts = {};
        return text.size() == length && strptime(text.c_str(), format, &parts) == text.c_str() + length &&
               parts.tm_sec < 60;
    };
    // A time without a date is on the first of January 1970, in UTC.
    if (fits("%H:%M:%S", 8)) return fromTime((parts.tm_hour * 60 + parts.tm_min) * 60e3 + parts.tm_sec * 1e3);
    if (!fits("%Y-%m-%d %H:%M:%S", 19) && !fits("%Y-%m-%d", 10)) throw Error("Invalid date: " + text);
    const int day = parts.tm_mday;
    parts.tm_isdst = -1;
    const std::time_t time = std::mktime(&parts);
    // mktime() converts a day that doesn't exist, such as February 30, to another day.
    if (parts.tm_mday != day) throw Error("Invalid date: " + text);
    return fromTime(double(time) * 1000);
}

std::string Date::toString() const { return DateTools::format(const_cast<Date*>(this), "%Y-%m-%d %H:%M:%S"); }

std::tm Date::parts() const {
    const std::time_t seconds = std::abs(time_) < 1e15 ? std::time_t(std::floor(time_ / 1000)) : 0;
    std::tm parts{};
    localtime_r(&seconds, &parts);
    return parts;
}
