// Updates tweens. In each update, all tweens move first; then the tweens that have ended call `onComplete`.
// The game only updates FlxTween::globalManager: add any other manager to a state, or call update() yourself.
#pragma once

#include "flixel/FlxBasic.h"
#include "flixel/tweens/FlxTween.h"

class FlxTweenManager final : public FlxBasic {
public:
    static const Class& classTable();

    // Like the functions of FlxTween, but for tweens of this manager.
    Ref<FlxTween> tween(const Value& object, const Record& values, double duration = 1,
                        const FlxTweenOptions& options = {});
    Ref<FlxTween> num(double from, double to, double duration = 1, const FlxTweenOptions& options = {},
                      const Function<void(double)>& set = nullptr);
    Ref<FlxTween> color(const Ref<FlxSprite>& sprite, double duration, int from, int to,
                        const FlxTweenOptions& options = {});
    Ref<FlxTween> angle(const Ref<FlxObject>& sprite, double from, double to, double duration = 1,
                        const FlxTweenOptions& options = {});
    void cancelTweensOf(const Value& object, const List<std::string>& names = nullptr);
    void completeTweensOf(const Value& object, const List<std::string>& names = nullptr);
    // Moves all tweens to their end immediately, except endless and paused ones.
    void completeAll();

    void add(const Ref<FlxTween>& tween);
    void remove(const Ref<FlxTween>& tween);
    void forEach(const Function<void(Ref<FlxTween>)>& visit) const;
    // Cancels all tweens without calling their callbacks.
    void clear();
    // Called when the state changes. Like clear(), but keeps tweens of sounds with `persist`, such as a fade
    // of the music.
    void clearExceptPersistent();

    void update(double elapsed) override;
    void destroy() override;

private:
    Ref<FlxTween> launch(const Ref<FlxTween>& tween, double duration, const FlxTweenOptions& options);
    void complete(FlxTween& tween);
    template<class F> void forEachOf(const Value& object, const List<std::string>& names, F visit);

    List<Ref<FlxTween>> tweens_;
};
