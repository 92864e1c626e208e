// A row for a gameplay modifier, such as the playback rate.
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
    // Returns the next multiple of `changeValue` above the number. If the type is Int, only rounds the
    // number.
    double snapped(double number) const override;
};
