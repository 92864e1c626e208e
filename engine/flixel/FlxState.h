// A screen of the game, such as a menu. init() only stores its arguments. create() builds the members later,
// when FlxG.state is this state.
#pragma once

#include "flixel/group/FlxGroup.h"

#include <functional>

class FlxSubState;

class FlxState : public FlxGroup {
public:
    static const Class& classTable();
    void init() {}

    virtual void create() {}
    bool persistentUpdate = false; // keep updating while a substate is open
    bool persistentDraw = true;
    bool destroySubStates = true;
    Ref<FlxSubState> subState() const { return subState_; }
    int bgColor() const;
    virtual void set_bgColor(int color);

    // openSubState() and closeSubState() only make a request. tryUpdate() then calls resetSubState(), which
    // opens or closes the substate.
    virtual void openSubState(Ref<FlxSubState> subState);
    virtual void closeSubState();
    virtual void resetSubState();
    bool isSubStateRequested() const { return bool(requested_); }

    virtual void onFocus() {}
    virtual void onFocusLost() {}
    virtual void onResize(int /*width*/, int /*height*/) {}
    FlxTypedSignal<Ref<FlxSubState>> subStateOpened{this}, subStateClosed{this};

    // Updates this state and the substate that is open on it. While a substate is open, the state itself is
    // updated only with `persistentUpdate`.
    virtual void tryUpdate(double elapsed);
    void draw() override;
    void destroy() override;

    // Stores a function that creates the same state again with the same arguments, for FlxG.resetState().
    void remember(std::function<Ref<FlxState>()> rebuild) { rebuild_ = std::move(rebuild); }
    Ref<FlxState> rebuild() const { return rebuild_ ? rebuild_() : nullptr; }

private:
    Ref<FlxSubState> subState_, requested_;
    bool isRequested_ = false;
    std::function<Ref<FlxState>()> rebuild_;
};
