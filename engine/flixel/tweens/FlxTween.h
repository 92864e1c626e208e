// Changes numbers gradually, such as the position of a sprite:
//
//     FlxTween::tween(sprite, {{"alpha", 0}, {"scale.x", 2}}, 0.5, {.ease = FlxEase::quadOut});
//
// Members have the same names as in scripts, and their setters are called.
#pragma once

#include "core/core.h"
#include "flixel/tweens/FlxEase.h"
#include "flixel/tweens/FlxTweenType.h"

class FlxObject;
class FlxSprite;
class FlxTween;
class FlxTweenManager;

struct FlxTweenOptions {
    FlxTweenType type = FlxTweenType::ONESHOT;
    Function<double(double)> ease = nullptr;
    double startDelay = 0, loopDelay = 0; // seconds; `loopDelay` comes before each repetition
    // `onComplete` is called each time the tween reaches its end.
    Function<void(Ref<FlxTween>)> onStart = nullptr, onUpdate = nullptr, onComplete = nullptr;
};

// Scripts give a record with the same fields.
template<> struct Convert<FlxTweenOptions> { static FlxTweenOptions fromValue(const Value& value); };

class FlxTween : public Object {
public:
    static const Class& classTable();
    static Ref<FlxTweenManager> globalManager;

    static Ref<FlxTween> tween(const Value& object, const Record& values, double duration = 1,
                               const FlxTweenOptions& options = {});
    // Calls set(value) in each frame. The value goes from `from` to `to`.
    static Ref<FlxTween> num(double from, double to, double duration = 1, const FlxTweenOptions& options = {},
                             const Function<void(double)>& set = nullptr);
    static Ref<FlxTween> color(const Ref<FlxSprite>& sprite, double duration, int from, int to,
                               const FlxTweenOptions& options = {});
    static Ref<FlxTween> angle(const Ref<FlxObject>& sprite, double from, double to, double duration = 1,
                               const FlxTweenOptions& options = {});
    // Cancel or complete the tweens that change the members `names` of the object, or all its tweens if there
    // are no names. For `sprite.scale`, this includes a tween that was started with `sprite` and "scale.x".
    static void cancelTweensOf(const Value& object, const List<std::string>& names = nullptr);
    static void completeTweensOf(const Value& object, const List<std::string>& names = nullptr);
    static void completeAll();

    bool active = true; // false pauses the tween
    FlxTweenType type = FlxTweenType::ONESHOT;
    double duration = 1, startDelay = 0, loopDelay = 0;
    Function<double(double)> ease;
    Function<void(Ref<FlxTween>)> onStart, onUpdate, onComplete;

    bool finished() const { return finished_; }
    int executions() const { return executions_; } // how often the tween has reached its end
    double time() const;                           // seconds since the current round began, without its delay
    double percent() const;
    double scale() const { return scale_; } // how far the values have moved, after easing
    int color() const { return color_; }    // the current colour, for colour tweens

    // Starts again, with the same start values as before.
    FlxTween* start();
    // Stops the tween without calling its callbacks.
    void cancel();
    void cancelChain();
    // Starts `next` when this tween has ended.
    FlxTween* then(const Ref<FlxTween>& next);
    FlxTween* wait(double seconds);
    void destroy();

protected:
    friend class FlxTweenManager;
    // Called once, after the start delay: reads the values from which the tween starts.
    virtual void begin() {}
    virtual void apply(double scale) = 0;
    virtual bool isOf(const Value& /*object*/, std::string_view /*name*/) const { return false; }
    // Clears the references to objects and functions.
    virtual void release() {}
    // The object whose members this tween changes. Null for tweens of numbers, colours and angles.
    // FlxTweenManager::clearExceptPersistent() looks for sounds here.
    virtual Value object() const { return {}; }
    int color_ = 0;

private:
    bool isLive() const { return active && !finished_; }
    bool isEndless() const { return type == FlxTweenType::LOOPING || type == FlxTweenType::PINGPONG; }
    double delay() const { return executions_ > 0 && isEndless() ? loopDelay : startDelay; }
    // Advances the tween. Returns true at the end of a round: the manager then calls finish(), after all
    // tweens have moved.
    bool step(double elapsed);
    void finish();

    Ref<FlxTweenManager> manager_;
    double passed_ = 0; // seconds since the current round began, including its delay
    double scale_ = 0;
    int executions_ = 0;
    bool hasBegun_ = false, isRunning_ = false, isReversed_ = false, finished_ = false;
    List<Ref<FlxTween>> chain_;
    Ref<FlxTween> next_; // the tween that then() has appended, once it is running
};
