// One animation of a sprite: a list of frame numbers that are shown one after the other.
#pragma once

#include "core/core.h"

class FlxAnimationController;

class FlxAnimation final : public Object {
public:
    static const Class& classTable();
    void init(FlxAnimationController* parent, std::string name, List<int> frames, double frameRate = 0,
              bool looped = true, bool flipX = false, bool flipY = false);

    std::string name;
    List<int> frames = nullptr; // may be shared with other animations
    // Returns a list that scripts may change. The first call copies `frames`, unless this animation already
    // has a list of its own.
    List<int> get_frames() const;
    void set_frames(List<int> frames) {
        this->frames = frames ? frames : List<int>();
        ownsFrames_ = true;
    }
    double frameRate = 0;
    bool looped = true;
    bool finished = true;
    bool paused = true;
    bool reversed = false;
    bool flipX = false, flipY = false;

    int numFrames() const { return int(frames.size()); }
    // The position in `frames`. Setting it beyond the end finishes an animation that isn't looped.
    int curFrame() const { return curFrame_; }
    void set_curFrame(int position);
    // The index of the current frame among all frames of the sprite.
    int curIndex() const { return frames[curFrame_]; }
    // How long the current frame is shown, in seconds.
    double delay() const;

    // Without `force`, an animation that is already playing in this direction continues. `frame` is the
    // position to start from, counted from the end if `reversed` is true. A negative `frame` means a random
    // position.
    void play(bool force = false, bool reversed = false, int frame = 0);
    void restart() { play(true, reversed); }
    void reverse();
    void pause() { paused = true; }
    void resume() { paused = false; }
    void stop();
    void reset();
    void finish();
    void update(double elapsed);
    void destroy();

private:
    friend class FlxAnimationController;
    int last() const { return numFrames() - 1; }
    void show(int position);

    FlxAnimationController* parent_ = nullptr; // null if no controller holds this animation
    int curFrame_ = 0;
    double shownFor_ = 0;
    mutable bool ownsFrames_ = false;
};
