// A text field with one line. Only one field in the whole program can have the keyboard focus. Positions and
// lengths are in code points.
#pragma once

#include "backend/ui/WidgetFocus.h"

class EReg;
class Event;
class FlxText;
class FlxTextFormat;
class KeyboardEvent;

class KelvoUIInputText : public Widget {
public:
    static const Class& classTable();
    void init(double x = 0, double y = 0, int width = 100, const std::string& text = "", int size = 8);

    static constexpr const char* CHANGE_EVENT = "inputtext_change";

    // The field with the keyboard focus; null if there is none.
    static Ref<KelvoUIInputText> focusOn() { return WidgetFocus::get().as<KelvoUIInputText>(); }
    static Ref<KelvoUIInputText> set_focusOn(Ref<KelvoUIInputText> field);

    std::optional<std::string> name; // for scripts and screens; the widget doesn't use it
    // Called with the old and the new text after each change by the user, and after set_maxLength().
    Function<void(std::string, std::string)> onChange;
    Function<void(Ref<KeyboardEvent>)> onPressEnter; // by default, ends the keyboard focus
    Function<void()> unfocus;                        // called when the keyboard focus ends
    bool broadcastInputTextEvent = true;

    const std::string& text() const { return text_; }
    std::string set_text(const std::string& text);
    int maxLength() const { return maxLength_; } // 0: no limit
    int set_maxLength(int length);
    bool passwordMask() const { return passwordMask_; }
    bool set_passwordMask(bool masks);
    int forceCase() const { return forceCase_; } // 0: as typed, 1: upper case, 2: lower case
    int set_forceCase(int forceCase);
    // Allowed characters. 0: all, 1: letters, 2: digits, 3: letters and digits, 4: hexadecimal digits, 5: all
    // that the custom pattern doesn't match.
    int filterMode() const { return filterMode_; }
    int set_filterMode(int mode);
    Ref<EReg> customFilterPattern() const { return customFilterPattern_; }
    Ref<EReg> set_customFilterPattern(Ref<EReg> pattern); // also sets filterMode to 5
    std::string filter(const std::string& text) const;

    int fieldWidth() const { return fieldWidth_; }
    int set_fieldWidth(int width);
    Ref<FlxSprite> bg, behindText; // the border, and the area inside it
    Ref<FlxSprite> selection;
    Ref<FlxText> textObj;
    Ref<FlxSprite> caret;
    Ref<FlxTextFormat> selectedFormat;

    int caretIndex() const { return caretIndex_; }
    int set_caretIndex(int index);
    // The selection is between this index and the caret; -1: no selection.
    int selectIndex() const { return selectIndex_; }
    int set_selectIndex(int index);
    bool inInsertMode = false; // a typed letter replaces the letter to the right of the caret

    void onKeyDown(Ref<Event> event);
    static List<int> onKeyDown_ignored;
    void _typeLetter(int charCode);
    void deleteSelection();
    void resetCaret();
    void updateCaret();
    // Key codes that add an accent to the next letter. Only scripts send them, because the system combines
    // accents and letters itself.
    static constexpr int KEY_TILDE = 126, KEY_ACUTE = 180;
    static int getAccentCharCode(int accent);

    void setGraphicSize(double width = 0, double height = 0) override;
    void updateHitbox() override;
    void set_visible(bool visible) override;
    void update(double elapsed) override;
    void focusEnded() override;
    void destroy() override;

protected:
    virtual void tellChange(const std::string& oldText);
    virtual void onPlainKey(const Ref<KeyboardEvent>& key);
    bool hasFocus() const { return WidgetFocus::get() == this; }

private:
    static void listen();
    void showCaret(bool isTyping);

    struct Range {
        int begin = 0, end = 0;
        bool operator==(const Range&) const = default;
    };
    int length() const { return int(_boundaries.size()); }
    bool hasSelection() const { return selectIndex_ >= 0 && selectIndex_ != caretIndex_; }
    Range selected() const; // an empty range at the caret if nothing is selected
    std::string part(Range range) const;
    bool isBlankAt(int index) const;
    // The distance from the field's left edge to the caret in front of this letter, in pixels.
    double edgeBefore(int index) const;
    int indexAt(double x) const;

    // Replaces a range with letters that the user has typed or pasted, and puts the caret after them.
    void replace(Range range, const std::string& letters);
    // Returns how many letters can replace this range without exceeding `maxLength`.
    int roomFor(Range range) const;
    void paste();
    void moveCaret(int index, bool selects);
    bool hasUseFor(const KeyboardEvent& key) const;
    void onControlKey(const KeyboardEvent& key);
    void typeCharacter(const KeyboardEvent& key);

    std::string text_;
    int fieldWidth_ = 0, maxLength_ = 0, forceCase_ = 0, filterMode_ = 0;
    bool passwordMask_ = false;
    Ref<EReg> customFilterPattern_;
    int caretIndex_ = 0, selectIndex_ = -1;
    double _caretTime = 0; // seconds, 0 to 1; the caret shows in the first half
    int _nextAccent = -1;
    // Where each letter ends, in pixels from the start of the text.
    List<double> _boundaries;
    Range formatted_{}; // the letters that have `selectedFormat` now
};
