// A date and time, in local time.
#pragma once

#include "core/core.h"

#include <ctime>

class Date : public Object {
public:
    static const Class& classTable();
    void init(double time) { time_ = time; }
    void init(int year, int month, int day, int hour, int minute, int second); // the first month is 0

    static Ref<Date> now();
    static Ref<Date> fromTime(double milliseconds) { return make<Date>(milliseconds); }
    // Accepts "YYYY-MM-DD HH:MM:SS", "YYYY-MM-DD" and "HH:MM:SS". Throws for other formats and for days that
    // don't exist.
    static Ref<Date> fromString(const std::string& text);

    double getTime() const { return time_; } // milliseconds since 1970
    int getFullYear() const { return parts().tm_year + 1900; }
    int getMonth() const { return parts().tm_mon; } // January is 0
    int getDate() const { return parts().tm_mday; }
    int getDay() const { return parts().tm_wday; } // Sunday is 0
    int getHours() const { return parts().tm_hour; }
    int getMinutes() const { return parts().tm_min; }
    int getSeconds() const { return parts().tm_sec; }
    std::string toString() const override;

    std::tm parts() const;

private:
    double time_ = 0;
};
