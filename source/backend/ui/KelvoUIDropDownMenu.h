// A text field with a list of entries below it. The list is open while the field has the keyboard focus.
// Typing filters the entries.
#pragma once

#include "backend/ui/KelvoUIDropDownItem.h"
#include "backend/ui/KelvoUIInputText.h"

class KelvoUIDropDownMenu final : public KelvoUIInputText {
public:
    static const Class& classTable();
    void init(double x, double y, const List<std::string>& list = nullptr,
              Function<void(int, std::string)> callback = nullptr, double width = 100);

    static constexpr const char* CLICK_EVENT = "dropdown_click";

    // The entries. list() returns the menu's own list, not a copy. After set_list(), the selected label stays
    // selected if the new list has it.
    List<std::string> list() const { return list_; }
    List<std::string> set_list(const List<std::string>& list);
    void addOption(const std::string& option);
    int selectedIndex() const { return selectedIndex_; } // -1: none
    int set_selectedIndex(int index);
    const std::optional<std::string>& selectedLabel() const { return selectedLabel_; }
    std::optional<std::string> set_selectedLabel(const std::optional<std::string>& label);

    Function<void(int, std::string)> onSelect; // called when the user selects an entry
    bool broadcastDropDownEvent = true;

    Ref<FlxSprite> button;
    // Opens or closes the list. `scroll` is how many entries to skip at the top. If `allowedLabels` is given,
    // only these entries are shown.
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
    // Returns the entry that ENTER selects: the typed one if it exists and the list isn't scrolled, or else
    // the first row in view. Returns nothing if the user hasn't typed anything, or if no entry contains the
    // typed text.
    std::optional<std::string> typedEntry() const;
    void stackRows(const List<std::string>& allowedLabels);
    // Shows the entry with this index in a row of the list, at `y`. Returns the row's height.
    double placeRow(std::size_t row, int index, double y);

    List<std::string> list_;
    int selectedIndex_ = -1;
    std::optional<std::string> selectedLabel_;
    // The entries that begin with the typed text, or else those that contain it. Null: no filter.
    List<std::string> _curFilter{nullptr};
    double _itemWidth = 0;
    // The rows of the open list, at most as many as fit on the screen. Unused rows are kept for later.
    List<Ref<KelvoUIDropDownItem>> _items;
    bool isOpen_ = false;
};
