// A state that is shown on top of another one, such as a pause menu.
#pragma once

#include "flixel/FlxState.h"

class FlxSubState : public FlxState {
public:
    static const Class& classTable();
    void init(int bgColor = 0) { bgColor_ = bgColor; }

    virtual void close();
    Function<void()> openCallback, closeCallback;
    Ref<FlxState> _parentState;
    int bgColor() const { return bgColor_; }
    void set_bgColor(int color) override { bgColor_ = color; }

    void draw() override;
    void destroy() override;

private:
    friend class FlxState;
    int bgColor_ = 0;
    bool isCreated_ = false;
};
