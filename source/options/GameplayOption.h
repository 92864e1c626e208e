// A row bound to one of the modifiers of a song, such as its speed.
#pragma once

#include "options/SettingRow.h"

class GameplayOption final : public SettingRow {
public:
    static const Class& classTable();
    void init(const std::string& name, const std::string& variable, OptionType type,
              const Value& defaultValue = {}, const List<std::string>& options = nullptr);

    Value getValue() const;
    void setValue(const Value& value);
    Value read() const override { return getValue(); }
    void write(const Value& value) override { setValue(value); }
    void setChild(const Ref<Alphabet>& text) { child = text; }

private:
    // The multiple of a step above the number.
    double snapped(double number) const override;
};
