// A page of options. It shows its title above the rows, and the description of the selected option below
// them. Add the rows before the page is opened.
#pragma once

#include "options/Option.h"
#include "options/SettingsList.h"

class FlxText;
class KeyPrompt;

// Optional properties of a row. Null keeps the default for the row's type.
struct RowDetails {
    OptionType type = OptionType::Bool;
    List<std::string> options{nullptr};
    Value minValue{}, maxValue{}, changeValue{}, scrollSpeed{}, decimals{};
    const char* displayFormat = nullptr;
    Function<void()> onChange{};
};

class BaseOptionsMenu : public SettingsList {
public:
    static const Class& classTable();

    std::string title = "Options", rpcTitle = "Options Menu"; // `rpcTitle` is for the chat client
    Ref<Option> addOption(const Ref<Option>& option);

    Ref<Option> curOption;
    Ref<FlxSprite> bg, descBox;
    Ref<FlxText> descText;

    void create() override;
    void changeSelection(int change = 0) override;
    void updateTextFrom(const Ref<SettingRow>& row) override;
    void update(double elapsed) override;
    void destroy() override;

    // Whether the player is choosing a key or button for the selected row.
    bool bindingKey() const { return bool(prompt_); }
    void closeBinding();

protected:
    Ref<Option> addRow(const std::string& name, const std::string& description, const std::string& variable,
                       const RowDetails& details = {});
    static constexpr double titleBottom = 95;
    void reset() override;
    void leave() override;
    void acceptRow() override;

private:
    void bindingKeyUpdate(double elapsed);

    Ref<KeyPrompt> prompt_;
};
