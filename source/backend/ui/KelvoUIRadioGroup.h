// A list of labels, of which one can be selected. If there are more than `maxItems`, the mouse wheel and two
// arrows below the list scroll it.
#pragma once

#include "backend/ui/KelvoUIRadioItem.h"

class KelvoUIRadioGroup final : public Widget {
public:
    static const Class& classTable();
    void init(double x, double y, const List<std::string>& labels = nullptr, double space = 25,
              int maxItems = 0, bool isHorizontal = false, int textWidth = 100);

    static inline const std::string CLICK_EVENT = "radiogroup_click";
    bool broadcastRadioGroupEvent = true;
    Function<void()> onClick;

    const List<std::string>& labels() const { return labels_; }
    List<std::string> set_labels(const List<std::string>& labels);
    // The index of the selected label, -1 for none. Scrolling doesn't change it. set_checked() scrolls to the
    // label.
    int checked() const { return checked_; }
    int set_checked(int index);
    // The selected label's row; null while it is out of view.
    Ref<KelvoUIRadioItem> checkedRadio() const;
    Ref<KelvoUIRadioItem> set_checkedRadio(const Ref<KelvoUIRadioItem>& row);

    // The rows in view, in the order of their labels.
    List<Ref<KelvoUIRadioItem>> radios;
    void updateRadioItems();
    // The distance between rows, in pixels. In a horizontal group, `textWidth` is added to it.
    double space() const { return space_; }
    double set_space(double space);
    int textWidth() const { return textWidth_; }
    int set_textWidth(int width);
    bool stackHorizontal() const { return stackHorizontal_; }
    bool set_stackHorizontal(bool isHorizontal);

    // How many rows can be in view; below 1: all.
    int maxItems() const { return maxItems_; }
    int set_maxItems(int most);
    // The index of the label in the first row.
    int curScroll() const { return curScroll_; }
    int set_curScroll(int label);
    Ref<FlxSprite> arrowUp, arrowDown;

    void update(double elapsed) override;
    void destroy() override;

private:
    // The highest value of `curScroll`.
    int lastScroll() const;
    Ref<KelvoUIRadioItem> addRow();
    void place();
    void showChecked();

    List<std::string> labels_;
    double space_ = 25;
    int textWidth_ = 100, maxItems_ = 0, checked_ = -1, curScroll_ = 0;
    bool stackHorizontal_ = false;
};
