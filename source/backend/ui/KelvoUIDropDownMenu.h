// A text field with a list to choose from, which opens below it while it has the keyboard. Typing narrows the
// list.
#pragma once

#include "backend/ui/KelvoUIDropDownItem.h"
#include "backend/ui/KelvoUIInputText.h"

class KelvoUIDropDownMenu final : public KelvoUIInputText {
public:
    static const Class& classTable();
    void init(double x, double y, const List<std::string>& list = nullptr,
              Function<void(int, std::string)> callback = nullptr, double width = 100);

    static constexpr const char* CLICK_EVENT = "dropdown_click";

    // The menu's own list. What was selected is looked for in the new one.
    List<std::string> list() const { return list_; }
    List<std::string> set_list(const List<std::string>& list);
    void addOption(const std::string& option);
    int selectedIndex() const { return selectedIndex_; } // -1: none
    int set_selectedIndex(int index);
    const std::optional<std::string>& selectedLabel() const { return selectedLabel_; }
    std::optional<std::string> set_selectedLabel(const std::optional<std::string>& label);

    Function<void(int, std::string)> onSelect; // the user has picked that one
    bool broadcastDropDownEvent = true;

    Ref<FlxSprite> button;
    // Opens the list, without its first entries and those not allowed, or closes it.
    void showDropDown(bool shows = true, int scroll = 0, const List<std::string>& allowedLabels = nullptr);
    void clickedOn(int index, const std::string& label);
    int curScroll = 0;

    void update(double elapsed) override;
    void focusEnded() override;
    void destroy() override;

protected:
    void tellChange(const std::string& oldText) override;
    void onPlainKey(const Ref<KeyboardEvent>& key) override;
    bool isOnTop() const override { return isOpen_; }
    void drawParts() override;

private:
    void scroll(int rows);
    // What ENTER chooses: the typed name, else the first row in view. An emptied field means none.
    std::optional<std::string> typedEntry() const;
    void stackRows(const List<std::string>& allowedLabels);
    // Gives the height.
    double placeRow(std::size_t row, int index, double y);

    List<std::string> list_;
    int selectedIndex_ = -1;
    std::optional<std::string> selectedLabel_;
    List<std::string> _curFilter{nullptr}; // the entries that begin with what was typed, else that hold it
    double _itemWidth = 0;
    // As many rows as fit on the screen. The others wait for their turn.
    List<Ref<KelvoUIDropDownItem>> _items;
    bool isOpen_ = false;
};
