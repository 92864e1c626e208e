// Holds the animations of one sprite and plays one of them at a time.
#pragma once

#include "flixel/animation/FlxAnimation.h"

class FlxSprite;

class FlxAnimationController : public Object {
public:
    static const Class& classTable();
    void init(const Ref<FlxSprite>& sprite) { sprite_ = sprite.get(); }
    ~FlxAnimationController() override;

    // `frames` are indexes among all frames of the sprite. Indexes that don't exist are left out.
    void add(const std::string& name, List<int> frames, double frameRate = 30, bool looped = true,
             bool flipX = false, bool flipY = false);
    // Uses all frames whose names start with the prefix, sorted by the number that follows it.
    void addByPrefix(const std::string& name, const std::string& prefix, double frameRate = 30,
                     bool looped = true, bool flipX = false, bool flipY = false);
    // For each index, takes the frame with the name prefix + index + postfix. The number in the name may have
    // leading zeros. Without a prefix, this does the same as add().
    void addByIndices(const std::string& name, std::optional<std::string> prefix, List<int> indices,
                      const std::string& postfix = "", double frameRate = 30, bool looped = true,
                      bool flipX = false, bool flipY = false);
    void addByNames(const std::string& name, List<std::string> names, double frameRate = 30,
                    bool looped = true, bool flipX = false, bool flipY = false);
    void remove(const std::string& name);
    bool exists(const std::string& name) const { return bool(getByName(name)); }
    Ref<FlxAnimation> getByName(const std::string& name) const;
    List<std::string> getNameList() const;
    virtual void destroyAnimations();
    // Appends the frames whose names start with the prefix to `matches`.
    void findByPrefix(List<Value> matches, const std::string& prefix) const;

    virtual void play(std::optional<std::string> name, bool force = false, bool reversed = false,
                      int frame = 0);
    Ref<FlxAnimation> curAnim() const { return curAnim_; }
    virtual void set_curAnim(Ref<FlxAnimation> animation);
    std::optional<std::string> name() const;
    void set_name(std::optional<std::string> name) { play(name); }
    bool finished() const { return !curAnim_ || curAnim_->finished; }
    void set_finished(bool finished);
    bool paused() const { return curAnim_ && curAnim_->paused; }
    void set_paused(bool paused);
    int numFrames() const;
    // The index of the shown frame among all frames of the sprite, not within the animation.
    int frameIndex() const { return frameIndex_; }
    virtual void set_frameIndex(int index);
    void pause() { set_paused(true); }
    void resume() { set_paused(false); }
    void stop();
    void finish();
    void reverse();
    void reset();

    virtual void update(double elapsed);
    virtual Ref<FlxAnimationController> copyFrom(Ref<FlxAnimationController> other);
    virtual void destroy();

    double timeScale = 1;
    // `finishCallback` is called with the name of an animation that has finished. `callback` is called when
    // an animation shows another frame, with the animation's name, its `curFrame` and `frameIndex`.
    Function<void(std::string)> finishCallback;
    Function<void(std::string, int, int)> callback;

protected:
    FlxSprite* sprite_ = nullptr; // null once the sprite is gone or uses another controller

private:
    friend class FlxAnimation;
    friend class FlxSprite;
    void addAnimation(const std::string& name, List<int> frames, double frameRate, bool looped, bool flipX,
                      bool flipY);
    // How long a frame is shown, in seconds. 0 if the sprite sheet doesn't say.
    double durationOf(int frame) const;
    // Animations call moved() when they show another frame, and ended() when they have reached their end.
    void moved(const FlxAnimation& animation);
    void ended(const FlxAnimation& animation);

    std::vector<Ref<FlxAnimation>> animations_;
    Ref<FlxAnimation> curAnim_;
    int frameIndex_ = 0;
};
