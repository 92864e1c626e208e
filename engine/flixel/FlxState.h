// A screen. The constructor only stores; members are built in create(), when FlxG.state is this screen.
#pragma once

#include "flixel/group/FlxGroup.h"

#include <functional>

class FlxSubState;

class FlxState : public FlxGroup {
public:
    static const Class& classTable();
    void init() {}

    virtual void create() {}
    bool persistentUpdate = false; // also under a sub-screen
    bool persistentDraw = true;
    bool destroySubStates = true;
    Ref<FlxSubState> subState() const { return subState_; }
    int bgColor() const;
    virtual void set_bgColor(int color);

    // Requests, carried out after this screen's next update.
    virtual void openSubState(Ref<FlxSubState> subState);
    virtual void closeSubState();
    virtual void resetSubState();
    bool isSubStateRequested() const { return bool(requested_); }

    virtual void onFocus() {}
    virtual void onFocusLost() {}
    virtual void onResize(int /*width*/, int /*height*/) {}
    FlxTypedSignal<Ref<FlxSubState>> subStateOpened{this}, subStateClosed{this};

    // One step of this screen and those that are open on it.
    virtual void tryUpdate(double elapsed);
    void draw() override;
    void destroy() override;

    // How to build the same screen anew, with the same arguments.
    void remember(std::function<Ref<FlxState>()> rebuild) { rebuild_ = std::move(rebuild); }
    Ref<FlxState> rebuild() const { return rebuild_ ? rebuild_() : nullptr; }

private:
    Ref<FlxSubState> subState_, requested_;
    bool isRequested_ = false;
    std::function<Ref<FlxState>()> rebuild_;
};
