// Moves numbers over time:
//
//     FlxTween::tween(sprite, {{"alpha", 0}, {"scale.x", 2}}, 0.5, {.ease = FlxEase::quadOut});
//
// Fields go by their names in the class table, so their setters run.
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
    double startDelay = 0, loopDelay = 0; // seconds; the latter before every further round
    // onComplete at the end of every round.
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
    // `set` gets the value in each step.
    static Ref<FlxTween> num(double from, double to, double duration = 1, const FlxTweenOptions& options = {},
                             const Function<void(double)>& set = nullptr);
    static Ref<FlxTween> color(const Ref<FlxSprite>& sprite, double duration, int from, int to,
                               const FlxTweenOptions& options = {});
    static Ref<FlxTween> angle(const Ref<FlxObject>& sprite, double from, double to, double duration = 1,
                               const FlxTweenOptions& options = {});
    // Without names: all of the object. Whoever asks for `sprite.scale` also means "scale.x" of the sprite.
    static void cancelTweensOf(const Value& object, const List<std::string>& names = nullptr);
    static void completeTweensOf(const Value& object, const List<std::string>& names = nullptr);
    static void completeAll();

    bool active = true; // false halts it
    FlxTweenType type = FlxTweenType::ONESHOT;
    double duration = 1, startDelay = 0, loopDelay = 0;
    Function<double(double)> ease;
    Function<void(Ref<FlxTween>)> onStart, onUpdate, onComplete;

    bool finished() const { return finished_; }
    int executions() const { return executions_; } // rounds done
    double time() const;                           // seconds into the round
    double percent() const;
    double scale() const { return scale_; } // how far the values are, as the ease has it
    int color() const { return color_; }    // of colour tweens

    // Begins anew, with the start values that it had.
    FlxTween* start();
    // Calls nothing back.
    void cancel();
    void cancelChain();
    // What begins when this one has ended.
    FlxTween* then(const Ref<FlxTween>& next);
    FlxTween* wait(double seconds);
    void destroy();

protected:
    friend class FlxTweenManager;
    // Reads the start values.
    virtual void begin() {}
    virtual void apply(double scale) = 0;
    virtual bool isOf(const Value& /*object*/, std::string_view /*name*/) const { return false; }
    // Lets go of what it moves.
    virtual void release() {}
    // Whose death ends it when the screen changes.
    virtual Value object() const { return {}; }
    int color_ = 0;

private:
    bool isLive() const { return active && !finished_; }
    bool isEndless() const { return type == FlxTweenType::LOOPING || type == FlxTweenType::PINGPONG; }
    double delay() const { return executions_ > 0 && isEndless() ? loopDelay : startDelay; }
    // True when a round has ended, which the manager reports by finish() once all have moved.
    bool step(double elapsed);
    void finish();

    Ref<FlxTweenManager> manager_;
    double passed_ = 0; // seconds since the round was due, delay included
    double scale_ = 0;
    int executions_ = 0;
    bool hasBegun_ = false, isRunning_ = false, isTurned_ = false, finished_ = false;
    List<Ref<FlxTween>> chain_;
    Ref<FlxTween> next_; // the running one of the chain
};
