#include "flixel/FlxState.h"

#include "flixel/FlxCamera.h"
#include "flixel/FlxG.h"
#include "flixel/FlxSubState.h"
#include "flixel/system/frontEnds/CameraFrontEnd.h"

const Class& FlxState::classTable() {
    using Me = FlxState;
    static const Class& table = define<Me, FlxGroup>("flixel.FlxState")
                                    .constructor<>()
                                    .method("create", &Me::create)
                                    .field("persistentUpdate", &Me::persistentUpdate)
                                    .field("persistentDraw", &Me::persistentDraw)
                                    .field("destroySubStates", &Me::destroySubStates)
                                    .property("subState", &Me::subState)
                                    .property("bgColor", &Me::bgColor, &Me::set_bgColor)
                                    .method("openSubState", &Me::openSubState)
                                    .method("closeSubState", &Me::closeSubState)
                                    .method("resetSubState", &Me::resetSubState)
                                    .method("onFocus", &Me::onFocus)
                                    .method("onFocusLost", &Me::onFocusLost)
                                    .method("onResize", &Me::onResize)
                                    .field("subStateOpened", &Me::subStateOpened)
                                    .field("subStateClosed", &Me::subStateClosed);
    return table;
}

int FlxState::bgColor() const { return FlxG::cameras->bgColor(); }
void FlxState::set_bgColor(int color) { FlxG::cameras->set_bgColor(color); }

void FlxState::openSubState(Ref<FlxSubState> subState) {
    requested_ = subState;
    isRequested_ = true;
}

void FlxState::closeSubState() {
    // If openSubState() was called before, its substate will replace the current one anyway.
    if (!requested_) isRequested_ = true;
}

void FlxState::resetSubState() {
    const Ref<FlxSubState> next = std::exchange(requested_, nullptr);
    isRequested_ = false;
    if (const Ref<FlxSubState> old = std::exchange(subState_, nullptr)) {
        if (const Function<void()> callback = old->closeCallback) callback();
        subStateClosed.dispatch(old);
        if (destroySubStates) old->destroy();
    }
    if (!next || isDestroyed()) return;
    subState_ = next;
    next->_parentState = this;
    // Otherwise the substate would react to the key press that opened it.
    FlxG::dropJustPressed();
    if (!next->isCreated_) {
        next->isCreated_ = true;
        next->create();
    }
    if (const Function<void()> callback = next->openCallback) callback();
    subStateOpened.dispatch(next);
}

void FlxState::tryUpdate(double elapsed) {
    const Ref<FlxState> held = this;
    if (persistentUpdate || !subState_) update(elapsed);
    if (isRequested_) resetSubState();
    if (const Ref<FlxSubState> open = subState_) open->tryUpdate(elapsed);
}

void FlxState::draw() {
    if (persistentDraw || !subState_) FlxGroup::draw();
    if (const Ref<FlxSubState> open = subState_) open->draw();
}

void FlxState::destroy() {
    if (const Ref<FlxSubState> open = std::exchange(subState_, nullptr)) open->destroy();
    requested_ = nullptr;
    subStateOpened.removeAll();
    subStateClosed.removeAll();
    FlxGroup::destroy();
}

const Class& FlxSubState::classTable() {
    using Me = FlxSubState;
    static const Class& table = define<Me, FlxState>("flixel.FlxSubState")
                                    .constructor<int>({0})
                                    .method("close", &Me::close)
                                    .field("openCallback", &Me::openCallback)
                                    .field("closeCallback", &Me::closeCallback)
                                    .field("_parentState", &Me::_parentState)
                                    .property("bgColor", &Me::bgColor, &Me::set_bgColor, &Me::bgColor_);
    return table;
}

void FlxSubState::close() {
    if (_parentState && _parentState->subState() == this) _parentState->closeSubState();
}

void FlxSubState::draw() {
    if (std::uint32_t(bgColor_) >> 24)
        for (const Ref<FlxCamera>& camera : cameras())
            if (camera && camera->isShown())
                camera->drawList().fill(float(camera->viewMarginX()), float(camera->viewMarginY()),
                                        float(camera->viewWidth()), float(camera->viewHeight()),
                                        std::uint32_t(bgColor_), camera->tint().alpha);
    FlxState::draw();
}

void FlxSubState::destroy() {
    openCallback = nullptr;
    closeCallback = nullptr;
    _parentState = nullptr;
    FlxState::destroy();
}
