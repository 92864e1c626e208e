/*
 * Turns elapsed time into positions in a list of frame numbers. update() collects time and steps
 * through set_curFrame(), which wraps around or hands over to finish(). show() stores the position
 * and reports it to the controller through moved(), and finish() reports the end through ended().
 * Both reports can run callbacks that change this animation, so state is written before them and
 * checked again afterwards.
 */
#include "flixel/animation/FlxAnimation.h"

#include "flixel/animation/FlxAnimationController.h"

#include <algorithm>
#include <cmath>
#include <random>

const Class& FlxAnimation::classTable() {
    static const Class& table =
        define<FlxAnimation, Object>("flixel.animation.FlxAnimation")
            .field("name", &FlxAnimation::name)
            .property("frames", &FlxAnimation::get_frames, &FlxAnimation::set_frames, &FlxAnimation::frames)
            .field("frameRate", &FlxAnimation::frameRate)
            .field("looped", &FlxAnimation::looped)
            .field("finished", &FlxAnimation::finished)
            .field("paused", &FlxAnimation::paused)
            .field("reversed", &FlxAnimation::reversed)
            .field("flipX", &FlxAnimation::flipX)
            .field("flipY", &FlxAnimation::flipY)
            .property("numFrames", &FlxAnimation::numFrames)
            .property("curFrame", &FlxAnimation::curFrame, &FlxAnimation::set_curFrame)
            .property("curIndex", &FlxAnimation::curIndex)
            .property("delay", &FlxAnimation::delay)
            .method("play", &FlxAnimation::play, {false, false, 0})
            .method("restart", &FlxAnimation::restart)
            .method("reverse", &FlxAnimation::reverse)
            .method("pause", &FlxAnimation::pause)
            .method("resume", &FlxAnimation::resume)
            .method("stop", &FlxAnimation::stop)
            .method("reset", &FlxAnimation::reset)
            .method("finish", &FlxAnimation::finish)
            .method("update", &FlxAnimation::update)
            .method("destroy", &FlxAnimation::destroy);
    return table;
}

void FlxAnimation::init(FlxAnimationController* parent, std::string name, List<int> frames, double frameRate,
                        bool looped, bool flipX, bool flipY) {
    parent_ = parent;
    this->name = std::move(name);
    this->frames = frames;
    this->frameRate = frameRate;
    this->looped = looped;
    this->flipX = flipX;
    this->flipY = flipY;
}

List<int> FlxAnimation::get_frames() const {
    // The list may be shared, and without the copy a script's changes would show up in other
    // animations.
    if (!ownsFrames_) const_cast<FlxAnimation*>(this)->frames = frames.copy();
    ownsFrames_ = true;
    return frames;
}

double FlxAnimation::delay() const {
    const double own = parent_ ? parent_->durationOf(curIndex()) : 0;
    // A duration given by the frame itself wins over `frameRate`. At 25 frames per second, the
    // fallback is 0.04 seconds.
    return own > 0 ? own : frameRate > 0 ? 1 / frameRate : 0;
}

void FlxAnimation::set_curFrame(int position) {
    if (frames.empty()) return;
    // Only the end in the direction of play counts as past.
    const bool isPast = reversed ? position < 0 : position > last();
    if (isPast && !looped) return finish();
    // With 4 frames, position 4 wraps to 0 when playing forwards, and -1 wraps to 3 in reverse. A
    // position outside the other end also goes to the start of the current direction.
    if (isPast || position < 0 || position > last()) position = reversed ? last() : 0;
    show(position);
}

void FlxAnimation::show(int position) {
    curFrame_ = position;
    if (parent_) parent_->moved(*this);
}

void FlxAnimation::play(bool force, bool reversed, int frame) {
    // This makes it possible to call play() on every update without starting over.
    if (!force && !finished && this->reversed == reversed) {
        paused = false;
        return;
    }
    this->reversed = reversed;
    paused = finished = false;
    shownFor_ = 0;
    if (frame < 0) {
        static std::minstd_rand random;
        // The lower limit of 1 avoids a division by zero when the list is empty.
        frame = int(random() % std::max(1, numFrames()));
    }
    frame = std::min(frame, last());
    // With 5 frames in reverse, a `frame` of 1 starts at position 3.
    set_curFrame(reversed ? last() - frame : frame);
}

void FlxAnimation::reverse() {
    reversed = !reversed;
    finished = false;
}

// Unlike finish(), this keeps the position and doesn't call ended().
void FlxAnimation::stop() { finished = paused = true; }

void FlxAnimation::reset() {
    stop();
    show(reversed ? last() : 0);
}

void FlxAnimation::finish() {
    if (frames.empty()) return;
    const int end = reversed ? 0 : last();
    if (curFrame_ != end) show(end);
    if (finished) return;
    // Set before ended(), so that a callback that calls finish() doesn't report the end again.
    // Nothing is written afterwards, so a callback may also restart the animation.
    finished = true;
    if (parent_) parent_->ended(*this);
}

void FlxAnimation::update(double elapsed) {
    // The negated comparisons also reject NaN.
    if (finished || paused || !(frameRate > 0) || !(elapsed > 0) || frames.empty()) return;
    shownFor_ += elapsed;
    // After a long delay, skip whole loops instead of playing them all now.
    const double round = numFrames() * delay();
    // With 4 frames of 0.1 seconds, a round takes 0.4 seconds. If 5.05 seconds have built up, 0.25
    // remain, which is two steps. The round is estimated from the current frame's delay.
    if (looped && shownFor_ > round * 2) shownFor_ = std::fmod(shownFor_, round);
    // The conditions and the delay are read anew for each step, because a callback may stop the
    // animation and the next frame may have its own duration.
    while (!finished && !paused && frameRate > 0 && shownFor_ >= delay()) {
        // Subtracted before the move, while delay() still refers to the frame that was shown. A
        // callback that calls play() also resets `shownFor_`, and that must stay untouched.
        shownFor_ -= delay();
        set_curFrame(curFrame_ + (reversed ? -1 : 1));
    }
}

void FlxAnimation::destroy() {
    static const List<int> none;
    parent_ = nullptr;
    frames = none;
    // The empty list is shared by all destroyed animations, so get_frames() has to copy it before
    // handing it out.
    ownsFrames_ = false;
    curFrame_ = 0;
}
