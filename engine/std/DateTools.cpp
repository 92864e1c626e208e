#include "std/DateTools.h"

#include "std/Date.h"

const Class& DateTools::classTable() {
    static const Class& table = define<DateTools>("DateTools").staticMethod("format", &format);
    return table;
}

std::string DateTools::format(const Ref<Date>& date, const std::string& pattern) {
    const std::tm parts = date->parts();
    std::string text(pattern.size() * 32 + 1, '\0');
    text.resize(std::strftime(text.data(), text.size(), pattern.c_str(), &parts));
    return text;
}
