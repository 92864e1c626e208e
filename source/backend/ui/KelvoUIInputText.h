// A text field of one line. At most one in the whole program has the keyboard. Places and lengths count code
// points.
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

    // The field that has the keyboard; null while the keys belong to the screen.
    static Ref<KelvoUIInputText> focusOn() { return WidgetFocus::get().as<KelvoUIInputText>(); }
    static Ref<KelvoUIInputText> set_focusOn(Ref<KelvoUIInputText> field);

    std::optional<std::string> name; // free for the owner
    // After each change by the user: the text before and now.
    Function<void(std::string, std::string)> onChange;
    Function<void(Ref<KeyboardEvent>)> onPressEnter; // ends the focus unless it is replaced
    Function<void()> unfocus;                        // the field has lost the keyboard
    bool broadcastInputTextEvent = true;

    const std::string& text() const { return text_; }
    std::string set_text(const std::string& text);
    int maxLength() const { return maxLength_; } // 0: any
    int set_maxLength(int length);
    bool passwordMask() const { return passwordMask_; }
    bool set_passwordMask(bool masks);
    int forceCase() const { return forceCase_; } // 1: upper, 2: lower
    int set_forceCase(int forceCase);
    // 0: anything, 1: letters, 2: digits, 3: both, 4: hexadecimal digits, 5: all but the custom pattern
    int filterMode() const { return filterMode_; }
    int set_filterMode(int mode);
    Ref<EReg> customFilterPattern() const { return customFilterPattern_; }
    Ref<EReg> set_customFilterPattern(Ref<EReg> pattern); // also chooses it
    std::string filter(const std::string& text) const;

    int fieldWidth() const { return fieldWidth_; }
    int set_fieldWidth(int width);
    Ref<FlxSprite> bg, behindText; // the border, and the space that it leaves
    Ref<FlxSprite> selection;
    Ref<FlxText> textObj;
    Ref<FlxSprite> caret;
    Ref<FlxTextFormat> selectedFormat;

    int caretIndex() const { return caretIndex_; }
    int set_caretIndex(int index);
    // Where the selection began, which ends at the caret; -1: nowhere.
    int selectIndex() const { return selectIndex_; }
    int set_selectIndex(int index);
    bool inInsertMode = false; // typing overwrites

    void onKeyDown(Ref<Event> event);
    static List<int> onKeyDown_ignored;
    void _typeLetter(int charCode);
    void deleteSelection();
    void resetCaret();
    void updateCaret();
    // Keys that scripts may send: an accent for the next letter. Keyboards send the whole letter.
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
    Range selected() const; // empty, at the caret, without a selection
    std::string part(Range range) const;
    bool isBlankAt(int index) const;
    // From the left edge of the field to the gap before that letter.
    double edgeBefore(int index) const;
    int indexAt(double x) const;

    // A change by the user. The caret then stands behind the new letters.
    void replace(Range range, const std::string& letters);
    // Letters that may take the place of those in the range.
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
    double _caretTime = 0; // within the second in which the caret blinks
    int _nextAccent = -1;
    List<double> _boundaries; // where each letter ends, from where the first one begins
    Range formatted_{};       // where the format of selected letters was put last
};
