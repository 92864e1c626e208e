/*
 * Runs a single tween along its time line and forwards the static functions to the shared manager.
 * The manager calls step() with the seconds that have passed; step() waits for the delay,
 * calculates the eased scale and hands it to the subclass through apply(). When step() reports the
 * end of a round, the manager calls finish(), which prepares the next round or ends the tween and
 * starts the one that follows. Callbacks may change the tween, so its state is checked again after
 * onStart and onComplete.
 */
#include "flixel/tweens/FlxTween.h"

#include "flixel/FlxSprite.h"
#include "flixel/tweens/FlxTweenManager.h"

#include <cmath>

Ref<FlxTweenManager> FlxTween::globalManager = make<FlxTweenManager>();

const Class& FlxTween::classTable() {
    // `color` is both a getter and a static function, so the template arguments pick the overload.
    // The values in braces are defaults for the last parameters. For the static `color`, they also
    // cover duration, from and to, which have no defaults in C++.
    static const Class& table = define<FlxTween, Object>("flixel.tweens.FlxTween")
                                    .field("active", &FlxTween::active)
                                    .field("type", &FlxTween::type)
                                    .field("duration", &FlxTween::duration)
                                    .field("startDelay", &FlxTween::startDelay)
                                    .field("loopDelay", &FlxTween::loopDelay)
                                    .field("ease", &FlxTween::ease)
                                    .field("onStart", &FlxTween::onStart)
                                    .field("onUpdate", &FlxTween::onUpdate)
                                    .field("onComplete", &FlxTween::onComplete)
                                    .property("finished", &FlxTween::finished)
                                    .property("executions", &FlxTween::executions)
                                    .property("time", &FlxTween::time)
                                    .property("percent", &FlxTween::percent)
                                    .property("progress", &FlxTween::percent)
                                    .property("scale", &FlxTween::scale)
                                    .property<int, FlxTween>("color", &FlxTween::color)
                                    .method("start", &FlxTween::start)
                                    .method("cancel", &FlxTween::cancel)
                                    .method("cancelChain", &FlxTween::cancelChain)
                                    .method("then", &FlxTween::then)
                                    .method("wait", &FlxTween::wait)
                                    .method("destroy", &FlxTween::destroy)
                                    .statics("globalManager", &globalManager)
                                    .staticMethod("tween", &tween, {1, nullptr})
                                    .staticMethod("num", &num, {1, nullptr, nullptr})
                                    .staticMethod<Ref<FlxTween>>("color", &color, {1, 0, 0, nullptr})
                                    .staticMethod("angle", &angle, {1, nullptr})
                                    .staticMethod("cancelTweensOf", &cancelTweensOf, {nullptr})
                                    .staticMethod("completeTweensOf", &completeTweensOf, {nullptr})
                                    .staticMethod("completeAll", &completeAll);
    return table;
}

FlxTweenOptions Convert<FlxTweenOptions>::fromValue(const Value& value) {
    // Designated initializers must follow the order of the members in FlxTweenOptions.
    return {.type = value.get("type").to<FlxTweenType>(),
            .ease = value.get("ease").to<Function<double(double)>>(),
            .startDelay = value.get("startDelay").toFloat(),
            .loopDelay = value.get("loopDelay").toFloat(),
            .onStart = value.get("onStart").to<Function<void(Ref<FlxTween>)>>(),
            .onUpdate = value.get("onUpdate").to<Function<void(Ref<FlxTween>)>>(),
            .onComplete = value.get("onComplete").to<Function<void(Ref<FlxTween>)>>()};
}

Ref<FlxTween> FlxTween::tween(const Value& object, const Record& values, double duration,
                              const FlxTweenOptions& options) {
    return globalManager->tween(object, values, duration, options);
}

Ref<FlxTween> FlxTween::num(double from, double to, double duration, const FlxTweenOptions& options,
                            const Function<void(double)>& set) {
    return globalManager->num(from, to, duration, options, set);
}

Ref<FlxTween> FlxTween::color(const Ref<FlxSprite>& sprite, double duration, int from, int to,
                              const FlxTweenOptions& options) {
    return globalManager->color(sprite, duration, from, to, options);
}

Ref<FlxTween> FlxTween::angle(const Ref<FlxObject>& sprite, double from, double to, double duration,
                              const FlxTweenOptions& options) {
    return globalManager->angle(sprite, from, to, duration, options);
}

void FlxTween::cancelTweensOf(const Value& object, const List<std::string>& names) {
    globalManager->cancelTweensOf(object, names);
}

void FlxTween::completeTweensOf(const Value& object, const List<std::string>& names) {
    globalManager->completeTweensOf(object, names);
}

void FlxTween::completeAll() { globalManager->completeAll(); }

// With a delay of 0.5 and a duration of 2, passed_ = 1.25 gives 0.75. During the delay the result
// is 0. std::max() keeps the upper limit from falling below the lower one, which std::clamp()
// forbids.
double FlxTween::time() const { return std::clamp(passed_ - delay(), 0., std::max(duration, 0.)); }

// Without a duration there is nothing to divide by: the result is 0 until the tween has finished,
// then 1.
double FlxTween::percent() const { return duration > 0 ? time() / duration : finished_; }

// hasBegun_ stays set, so begin() doesn't read the start values again. executions_ isn't reset
// either, so a looping tween that has completed a round waits for loopDelay here, not startDelay.
FlxTween* FlxTween::start() {
    passed_ = 0;
    isRunning_ = isReversed_ = finished_ = false;
    active = true;
    if (manager_) manager_->add(this);
    return this;
}

// Setting finished_ also stops a finish() that is still due in this update, because the manager
// checks isLive() first. manager_ is kept, so start() can add the tween again.
void FlxTween::cancel() {
    finished_ = true;
    active = false;
    if (manager_) manager_->remove(this);
}

void FlxTween::cancelChain() {
    chain_.clear();
    // next_ is cleared before the recursion, so tweens that follow each other in a circle don't
    // recurse forever.
    if (const auto next = std::exchange(next_, nullptr)) next->cancelChain();
    cancel();
}

FlxTween* FlxTween::then(const Ref<FlxTween>& next) {
    // A new tween is already in the list of its manager. It is taken out so that it doesn't run
    // before its turn.
    next->manager_->remove(next);
    chain_.push(next);
    return this;
}

// The pause is a number tween without a function to call, so it only lets time pass.
FlxTween* FlxTween::wait(double seconds) { return then(manager_->num(0, 0, seconds)); }

void FlxTween::destroy() {
    cancel();
    chain_.clear();
    next_ = nullptr;
    ease = nullptr;
    onStart = onUpdate = onComplete = nullptr;
    release();
}

// Callbacks are copied before each call, so the function outlives a callback that destroys the
// tween and clears the member.
bool FlxTween::step(double elapsed) {
    passed_ += elapsed;
    const double passed = passed_ - delay();
    if (passed < 0) return false;
    // Waits until the delay is over, so changes made to the object in the meantime count as its
    // start values.
    if (!hasBegun_) begin();
    hasBegun_ = true;
    // The flag is set before the callback runs. finish() clears it for repetitions, so onStart is
    // called in every round.
    if (!std::exchange(isRunning_, true))
        if (const auto callback = onStart) callback(this);
    // onStart may have paused or cancelled the tween; then no value changes.
    if (!active) return false;

    // End exactly on the final values, even if the easing function doesn't.
    const bool isOver = passed >= duration;
    // A duration of 0 counts as over at once, so this never divides by 0.
    const double part = isOver ? 1 : passed / duration;
    const double eased = ease && !isOver ? ease(part) : part;
    // Two reversals cancel each other out. At a quarter of the time, quadIn gives 0.0625, and a
    // BACKWARD tween uses 0.9375.
    scale_ = (type == FlxTweenType::BACKWARD) != isReversed_ ? 1 - eased : eased;
    apply(scale_);
    if (const auto callback = onUpdate) callback(this);
    return isOver;
}

void FlxTween::finish() {
    // The time beyond the end. It must be calculated before executions_ changes, because delay()
    // may then switch from startDelay to loopDelay.
    const double rest = passed_ - delay() - duration;
    ++executions_;
    if (isEndless()) {
        const double round = loopDelay + duration;
        // The extra time counts towards the next round, so loops don't drift. With a duration of 1
        // and a loopDelay of 0.5, a rest of 0.2 stays 0.2, and 3.2 also becomes 0.2: whole rounds
        // are skipped without being counted.
        passed_ = round > 0 ? std::fmod(rest, round) : 0;
        isRunning_ = false;
        isReversed_ = type == FlxTweenType::PINGPONG && !isReversed_;
    } else {
        finished_ = true;
        active = false;
        // A PERSIST tween stays in the list, but isn't moved until start() clears finished_.
        if (type != FlxTweenType::PERSIST) manager_->remove(this);
    }
    if (const auto callback = onComplete) callback(this);
    // Checked after onComplete, because the callback may have called start(); the chain then waits
    // for the new end.
    if (!finished_ || chain_.empty()) return;
    next_ = chain_[0];
    // The first tween takes over the rest: after a.then(b).then(c), the end of a starts b, with c
    // in the chain of b. Tweens already in the chain of b come before c.
    for (std::size_t i = 1; i < chain_.size(); ++i) next_->chain_.push(chain_[std::ptrdiff_t(i)]);
    chain_.clear();
    next_->start();
}
