// The states of keys or buttons: -1 just released, 0 released, 1 pressed, 2 just pressed.
#pragma once

#include <span>
#include <unordered_map>
#include <vector>

class ButtonStates {
public:
    static constexpr int any = -2, none = -1;

    // When a button is pressed and released between two frames, the release waits for the next frame.
    // Otherwise the game would miss such a short press.
    void press(int button) { change(button, true); }
    void release(int button) { change(button, false); }
    // Call this at the end of each frame. It calls dropJustPressed() and then handles the presses and
    // releases that have waited.
    void endFrame();
    // Turns "just pressed" into "pressed" and "just released" into "released".
    void dropJustPressed();
    void releaseAll();

    // `button` may also be `any` (is any button in this state?) or `none` (is no button in this state?).
    bool is(int button, int state) const;
    bool isAnyOf(std::span<const int> buttons, int state) const;
    // The lowest code of a button in that state, or -1.
    int first(int state) const;

    // While this object exists, the button counts as just pressed, or as pressed if `isRepeated` is true.
    // Create it while listeners handle a key press, because the press itself may have to wait for the next
    // frame.
    class TemporaryPress {
    public:
        TemporaryPress(ButtonStates& states, int button, bool isRepeated);
        ~TemporaryPress();
        TemporaryPress(const TemporaryPress&) = delete;

    private:
        int* state_;
        const int old_, temporary_;
    };

private:
    void change(int button, bool down);
    static bool matches(int now, int wanted);

    std::unordered_map<int, int> states_;
    struct Change {
        int button;
        bool down;
    };
    std::vector<Change> waiting_;
};
