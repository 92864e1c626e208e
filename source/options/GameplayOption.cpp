/*
 * Reads and writes a modifier's value in the `gameplaySettings` map of the preferences, under the
 * key `variable`. `getValue()` looks the value up anew on each call.
 */
#include "options/GameplayOption.h"

#include "backend/ClientPrefs.h"

#include <cmath>

const Class& GameplayOption::classTable() {
    using Me = GameplayOption;
    static const Class& table =
        define<Me, SettingRow>("options.GameplayOption")
            .constructor<std::string, std::string, OptionType, Value, List<std::string>>({nullptr, nullptr})
            .method("getValue", &Me::getValue)
            .method("setValue", &Me::setValue)
            .method("setChild", &Me::setChild);
    return table;
}

void GameplayOption::init(const std::string& name, const std::string& variable, OptionType type,
                          const Value& defaultValue, const List<std::string>& options) {
    setName(name);
    this->variable = variable;
    this->type = type;
    this->options = options;
    // Scripts pass this text if there is no default.
    if (defaultValue != Value("null variable value")) this->defaultValue = defaultValue;
    applyTypeDefaults();
}

Value GameplayOption::getValue() const { return ClientPrefs::data->gameplaySettings[variable]; }
void GameplayOption::setValue(const Value& value) {
    ClientPrefs::data->gameplaySettings.set(variable, value);
}

double GameplayOption::snapped(double number) const {
    if (type == OptionType::Int) return rounded(number);
    const double step = changeValue.toFloat();
    // 1.2 with a step of 0.5 gives 1.2 + 0.5 - 0.2 = 1.5. An exact multiple moves up a whole step,
    // so 1 also becomes 1.5. The limits are applied before the rounding.
    return rounded(bounded(number + step - std::fmod(number, step)));
}
