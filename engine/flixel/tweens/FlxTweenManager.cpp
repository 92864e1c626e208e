/*
 * Keeps the list of running tweens and defines the four kinds: members of an object, plain
 * numbers, colours and angles. Each function that creates a tween passes it to launch(), which
 * copies the options and adds it to the list. update() then moves the tweens in two passes: first
 * all of them take a step, then those at the end of a round are finished. Searches by object and
 * name ask each tween through isOf(), and cancelled tweens remove themselves from the list.
 */
#include "flixel/tweens/FlxTweenManager.h"

#include "core/Log.h"
#include "core/Path.h"
#include "flixel/FlxSprite.h"
#include "flixel/sound/FlxSound.h"
#include "flixel/util/FlxColor.h"

const Class& FlxTweenManager::classTable() {
    using Me = FlxTweenManager;
    // The defaults equal those of the static functions in FlxTween; keep them the same, or scripts
    // get different results from the two ways to start a tween.
    static const Class& table = define<Me, FlxBasic>("flixel.tweens.FlxTweenManager")
                                    .constructor<>()
                                    .method("tween", &Me::tween, {1, nullptr})
                                    .method("num", &Me::num, {1, nullptr, nullptr})
                                    .method("color", &Me::color, {1, 0, 0, nullptr})
                                    .method("angle", &Me::angle, {1, nullptr})
                                    .method("cancelTweensOf", &Me::cancelTweensOf, {nullptr})
                                    .method("completeTweensOf", &Me::completeTweensOf, {nullptr})
                                    .method("completeAll", &Me::completeAll)
                                    .method("add", &Me::add)
                                    .method("remove", &Me::remove)
                                    .method("forEach", &Me::forEach)
                                    .method("clear", &Me::clear);
    return table;
}

namespace {
// Changes named members of an object. The end values and the objects that hold the members are
// fixed when the tween is created, the start values only in begin().
class FieldsTween final : public FlxTween {
public:
    void init(const Value& object, const Record& values) {
        object_ = object;
        values.forEach([&](const std::string& name, const Value& end) {
            // A path that can't be resolved is reported and left out, while the other members
            // still move.
            try {
                const Path path(name);
                // For "scale.x" of a sprite, the holder is the sprite's `scale` and the remaining
                // path is "x". The holder isn't looked up again later.
                fields_.push_back({name, path.last(), path.holder(object), {}, end});
            } catch (const Error& error) {
                traceOnce(error.message());
            }
        });
    }

protected:
    void begin() override {
        // The predicate also stores the start value of each member, then removes those that can't
        // be calculated with. Even if none is left, the tween runs for its full time and calls its
        // callbacks.
        std::erase_if(fields_, [&](Field& field) {
            field.start = field.path.get(field.holder);
            if (field.start.isNumber() && field.end.isNumber()) return false;
            traceOnce("Can't tween " + field.name + " of " + object_.toText() + ": " +
                      (field.start.isNumber() ? "the new value" : "it") + " is not a number");
            return true;
        });
    }
    void apply(double scale) override {
        // Loop by index, because a setter may destroy the tween and so clear the list.
        for (std::size_t i = 0; i < fields_.size(); ++i) {
            const auto& [name, path, holder, start, end] = fields_[i];
            // Both ends use the stored values themselves, so they have no rounding errors. In
            // between, a move from 100 to 200 gives 125 at a scale of 0.25. An easing function may
            // also give a scale below 0 or above 1.
            if (scale == 0 || scale == 1)
                path.set(holder, Value(scale == 0 ? start : end));
            else
                path.set(holder, start.asNumber() + (end.asNumber() - start.asNumber()) * scale);
        }
    }
    bool isOf(const Value& object, std::string_view name) const override {
        // An empty name asks for any member, so the object itself or the holder of one of its
        // members is enough.
        if (name.empty())
            return object == object_ ||
                   std::ranges::any_of(fields_, [&](const Field& field) { return field.holder == object; });
        const auto isAsked = [&](const Field& field) {
            // A tween of "scale.x" is also found as "scale" of the same object, and as "x" of the object
            // `scale`.
            if (object == object_)
                return field.name.starts_with(name) &&
                       (field.name.size() == name.size() || field.name[name.size()] == '.');
            // The dot makes sure that a whole name matches: "x" finds "scale.x", but not
            // "scale.max".
            return object == field.holder && field.name.ends_with("." + std::string(name));
        };
        return std::ranges::any_of(fields_, isAsked);
    }
    void release() override {
        object_ = {};
        fields_.clear();
    }
    Value object() const override { return object_; }

private:
    // `start` is empty until begin() fills it in.
    struct Field {
        std::string name;
        Path path; // relative to `holder`
        Value holder, start, end;
    };
    // The object given at the start, even where a member belongs to another object inside it.
    Value object_;
    std::vector<Field> fields_;
};

// Passes a number to a function. Without a function it still takes its time, which
// FlxTween::wait() relies on.
class NumberTween final : public FlxTween {
public:
    void init(double from, double to, const Function<void(double)>& set) {
        from_ = from;
        to_ = to;
        set_ = set;
    }

protected:
    void apply(double scale) override {
        // The copy keeps the function alive if it destroys this tween. At a scale of 1, `to_`
        // itself is passed, because the calculation could miss it by a rounding error. From 10 to
        // 20, a scale of 0.25 gives 12.5.
        if (const auto set = set_) set(scale == 1 ? to_ : from_ + (to_ - from_) * scale);
    }
    void release() override { set_ = nullptr; }

private:
    double from_ = 0, to_ = 0;
    Function<void(double)> set_;
};

// Changes colour and opacity of a sprite together. Without a sprite, it only updates the value
// that color() returns.
class ColorTween final : public FlxTween {
public:
    void init(const Ref<FlxSprite>& sprite, int from, int to) {
        sprite_ = sprite;
        // Sets color_ too, so color() is right before the first step.
        from_ = color_ = from;
        to_ = to;
    }

protected:
    void apply(double scale) override {
        color_ = FlxColor::interpolate(from_, to_, scale);
        // Keeps the sprite alive between the two setters, even if the first one leads to
        // release().
        const Ref<FlxSprite> sprite = sprite_;
        if (!sprite) return;
        sprite->set_color(color_);
        // The opacity comes from the alpha of the colour and replaces the sprite's own. That is
        // why isOf() also answers to "alpha".
        sprite->set_alpha(FlxColor::alphaFloat(color_));
    }
    bool isOf(const Value& object, std::string_view name) const override {
        return object == Value(sprite_) && (name.empty() || name == "color" || name == "alpha");
    }
    void release() override { sprite_ = nullptr; }

private:
    Ref<FlxSprite> sprite_;
    int from_ = 0, to_ = 0;
};

// Turns an object from one angle to another. Values aren't wrapped, so going from 0 to 720 makes
// two full turns.
class AngleTween final : public FlxTween {
public:
    void init(const Ref<FlxObject>& sprite, double from, double to) {
        sprite_ = sprite;
        from_ = from;
        to_ = to;
    }

protected:
    void apply(double scale) override {
        // The end is set exactly, without the rounding errors of the calculation.
        if (sprite_) sprite_->set_angle(scale == 1 ? to_ : from_ + (to_ - from_) * scale);
    }
    bool isOf(const Value& object, std::string_view name) const override {
        return object == Value(sprite_) && (name.empty() || name == "angle");
    }
    void release() override { sprite_ = nullptr; }

private:
    Ref<FlxObject> sprite_;
    double from_ = 0, to_ = 0;
};
}

Ref<FlxTween> FlxTweenManager::launch(const Ref<FlxTween>& tween, double duration,
                                      const FlxTweenOptions& options) {
    // Needed before the tween is used any further: cancel(), then() and finish() reach the list
    // through manager_.
    tween->manager_ = this;
    tween->duration = duration;
    tween->type = options.type;
    tween->ease = options.ease;
    tween->startDelay = options.startDelay;
    tween->loopDelay = options.loopDelay;
    tween->onStart = options.onStart;
    tween->onUpdate = options.onUpdate;
    tween->onComplete = options.onComplete;
    add(tween);
    return tween;
}

Ref<FlxTween> FlxTweenManager::tween(const Value& object, const Record& values, double duration,
                                     const FlxTweenOptions& options) {
    // Fails here, at the call, and not later in an update.
    if (object.isNull() || !values) throwNullReference();
    return launch(make<FieldsTween>(object, values), duration, options);
}

Ref<FlxTween> FlxTweenManager::num(double from, double to, double duration, const FlxTweenOptions& options,
                                   const Function<void(double)>& set) {
    return launch(make<NumberTween>(from, to, set), duration, options);
}

Ref<FlxTween> FlxTweenManager::color(const Ref<FlxSprite>& sprite, double duration, int from, int to,
                                     const FlxTweenOptions& options) {
    return launch(make<ColorTween>(sprite, from, to), duration, options);
}

Ref<FlxTween> FlxTweenManager::angle(const Ref<FlxObject>& sprite, double from, double to, double duration,
                                     const FlxTweenOptions& options) {
    return launch(make<AngleTween>(sprite, from, to), duration, options);
}

template<class F>
void FlxTweenManager::forEachOf(const Value& object, const List<std::string>& names, F visit) {
    // Null is refused, since it would match tweens that have no object.
    if (object.isNull()) throwNullReference();
    tweens_.walk([&](const Ref<FlxTween>& tween) {
        const auto isAsked = [&](const std::string& name) { return tween->isOf(object, name); };
        // No names means all tweens of the object, which isOf() expects as an empty name. A tween
        // that matches several names is still visited only once. `visit` may remove the tween from
        // the list during the walk.
        if (names && !names.empty() ? std::ranges::any_of(names, isAsked) : isAsked("")) visit(*tween);
    });
}

void FlxTweenManager::cancelTweensOf(const Value& object, const List<std::string>& names) {
    forEachOf(object, names, [](FlxTween& tween) { tween.cancel(); });
}

void FlxTweenManager::completeTweensOf(const Value& object, const List<std::string>& names) {
    forEachOf(object, names, [&](FlxTween& tween) { complete(tween); });
}

void FlxTweenManager::completeAll() {
    tweens_.walk([&](const Ref<FlxTween>& tween) { complete(*tween); });
}

void FlxTweenManager::complete(FlxTween& tween) {
    // Paused and finished tweens are left alone, and so are endless ones, which have no final
    // state to jump to.
    if (!tween.isLive() || tween.isEndless()) return;
    // Advances by the whole delay and duration, wherever the tween is now. The usual callbacks are
    // called, and because they may cancel or pause the tween, isLive() is checked again before
    // finish().
    if (tween.step(tween.delay() + std::max(tween.duration, 0.)) && tween.isLive()) tween.finish();
}

void FlxTweenManager::add(const Ref<FlxTween>& tween) {
    // A tween that was in the list twice would move twice in each update.
    if (tween && !tweens_.contains(tween)) tweens_.push(tween);
}

void FlxTweenManager::remove(const Ref<FlxTween>& tween) { tweens_.remove(tween); }

void FlxTweenManager::forEach(const Function<void(Ref<FlxTween>)>& visit) const {
    tweens_.walk([&](const Ref<FlxTween>& tween) { visit(tween); });
}

void FlxTweenManager::clear() {
    // Cancels each tween instead of emptying the list, so that they also count as finished and no
    // finish() follows in the current update.
    tweens_.walk([](const Ref<FlxTween>& tween) { tween->cancel(); });
}

void FlxTweenManager::clearExceptPersistent() {
    tweens_.walk([](const Ref<FlxTween>& tween) {
        // Only the object with which the tween was started counts. Tweens of numbers, colours and
        // angles have none, so they are cancelled.
        const auto* sound = dynamic_cast<FlxSound*>(tween->object().object());
        if (!sound || !sound->persist) tween->cancel();
    });
}

void FlxTweenManager::update(double elapsed) {
    // Holds references, so a tween stays alive until its turn even if a callback removes it from
    // the list. Finishing after the walk lets each onComplete see the new values of all tweens.
    std::vector<Ref<FlxTween>> ended;
    tweens_.walk([&](const Ref<FlxTween>& tween) {
        if (tween->isLive() && tween->step(elapsed)) ended.push_back(tween);
    });
    // An earlier onComplete may have cancelled or paused a tween in this list, so each is checked
    // again. A paused one reports its end once more when it is active again.
    for (const Ref<FlxTween>& tween : ended)
        if (tween->isLive()) tween->finish();
}

void FlxTweenManager::destroy() {
    // Cancels the tweens first, so none of them is left marked as running.
    clear();
    FlxBasic::destroy();
}
