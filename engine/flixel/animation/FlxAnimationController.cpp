/*
 * Builds animations from a sprite's frames and forwards the playback of the current one to the
 * sprite. The add functions turn names or numbers into frame indexes and end in addAnimation().
 * During playback, update() passes scaled time to the current animation, which calls back moved()
 * and ended(). These set the sprite's frame and run the user's callbacks. Animations hold a plain
 * pointer to their controller, so each path that lets go of one has to clear that pointer.
 */
#include "flixel/animation/FlxAnimationController.h"

#include "core/Log.h"
#include "core/Numbers.h"
#include "flixel/FlxCamera.h"
#include "flixel/FlxG.h"
#include "flixel/FlxSprite.h"

#include <algorithm>

const Class& FlxAnimationController::classTable() {
    using Me = FlxAnimationController;
    static const Class& table =
        define<Me, Object>("flixel.animation.FlxAnimationController")
            .constructor<Ref<FlxSprite>>()
            .method("add", &Me::add, {30, true, false, false})
            .method("addByPrefix", &Me::addByPrefix, {30, true, false, false})
            .method("addByIndices", &Me::addByIndices, {"", 30, true, false, false})
            .method("addByNames", &Me::addByNames, {30, true, false, false})
            .method("remove", &Me::remove)
            .method("exists", &Me::exists)
            .method("getByName", &Me::getByName)
            .method("getNameList", &Me::getNameList)
            .method("destroyAnimations", &Me::destroyAnimations)
            .method("findByPrefix", &Me::findByPrefix)
            .method("play", &Me::play, {false, false, 0})
            .property("curAnim", &Me::curAnim, &Me::set_curAnim, &Me::curAnim_)
            .property("name", &Me::name, &Me::set_name)
            .property("finished", &Me::finished, &Me::set_finished)
            .property("paused", &Me::paused, &Me::set_paused)
            .property("numFrames", &Me::numFrames)
            .property("frameIndex", &Me::frameIndex, &Me::set_frameIndex, &Me::frameIndex_)
            .method("pause", &Me::pause)
            .method("resume", &Me::resume)
            .method("stop", &Me::stop)
            .method("finish", &Me::finish)
            .method("reverse", &Me::reverse)
            .method("reset", &Me::reset)
            .method("update", &Me::update)
            .method("copyFrom", &Me::copyFrom)
            .method("destroy", &Me::destroy)
            .field("timeScale", &Me::timeScale)
            .field("finishCallback", &Me::finishCallback)
            .field("callback", &Me::callback);
    return table;
}

namespace {
List<Ref<FlxFrame>> framesOf(const FlxSprite* sprite) {
    // Without a sprite or frames this gives an empty list, so callers can use the result without
    // checking for null.
    return sprite && sprite->frames() ? sprite->frames()->frames : List<Ref<FlxFrame>>();
}
}

FlxAnimationController::~FlxAnimationController() {
    // Others may still hold references to the animations, which would otherwise point to a
    // controller that is gone.
    for (const Ref<FlxAnimation>& animation : animations_) animation->parent_ = nullptr;
}

void FlxAnimationController::addAnimation(const std::string& name, List<int> frames, double frameRate,
                                          bool looped, bool flipX, bool flipY) {
    // Checked before remove(), so a request that matches no frames leaves an existing animation of
    // this name in place.
    if (frames.empty()) return;
    // Keeps names unique. If the replaced animation was the current one, nothing is current until
    // the next play().
    remove(name);
    animations_.push_back(make<FlxAnimation>(this, name, frames, frameRate, looped, flipX, flipY));
}

void FlxAnimationController::add(const std::string& name, List<int> frames, double frameRate, bool looped,
                                 bool flipX, bool flipY) {
    const int count = int(framesOf(sprite_).size());
    // With 4 frames in the sprite, the list 0, 4, -1, 2 becomes 0, 2.
    List<int> known;
    for (int frame : frames)
        if (frame >= 0 && frame < count) known.push(frame);
    addAnimation(name, known, frameRate, looped, flipX, flipY);
}

void FlxAnimationController::addByPrefix(const std::string& name, const std::string& prefix, double frameRate,
                                         bool looped, bool flipX, bool flipY) {
    if (!sprite_ || !sprite_->frames()) return;
    addAnimation(name, sprite_->frames()->withPrefix(prefix), frameRate, looped, flipX, flipY);
}

void FlxAnimationController::addByIndices(const std::string& name, std::optional<std::string> prefix,
                                          List<int> indices, const std::string& postfix, double frameRate,
                                          bool looped, bool flipX, bool flipY) {
    // Only a null prefix means plain indexes. An empty one still goes through the search by name.
    if (!prefix) return add(name, indices, frameRate, looped, flipX, flipY);
    if (!sprite_ || !sprite_->frames()) return;
    // Maps the number in a frame's name to the frame's index in the sprite.
    std::unordered_map<int, int> byNumber;
    for (int frame : sprite_->frames()->withPrefix(*prefix)) {
        std::string_view digits = sprite_->frames()->frames[frame]->name;
        digits.remove_prefix(prefix->size());
        // This check also guarantees that the name is long enough for the suffix to be removed.
        if (!digits.ends_with(postfix)) continue;
        digits.remove_suffix(postfix.size());
        // Only pure digits count: with the prefix "run", "run0012" gives 12 and "runFast0012" is
        // left out. If "run1" and "run01" both exist, the first one found is kept.
        if (!digits.empty() && std::ranges::all_of(digits, [](char c) { return c >= '0' && c <= '9'; }))
            byNumber.try_emplace(*parseInt(digits), frame);
    }
    List<int> frames;
    // The order and repetitions of `indices` are preserved, and numbers without a frame are
    // dropped.
    for (int number : indices)
        if (auto found = byNumber.find(number); found != byNumber.end()) frames.push(found->second);
    addAnimation(name, frames, frameRate, looped, flipX, flipY);
}

void FlxAnimationController::addByNames(const std::string& name, List<std::string> names, double frameRate,
                                        bool looped, bool flipX, bool flipY) {
    const List<Ref<FlxFrame>> all = framesOf(sprite_);
    List<int> frames;
    for (const std::string& wanted : names) {
        // Names have to match exactly. The first frame with the name is taken, and a name without
        // a frame is skipped.
        const auto found =
            std::ranges::find_if(all, [&](const Ref<FlxFrame>& frame) { return frame->name == wanted; });
        if (found != all.end()) frames.push(int(found - all.begin()));
    }
    addAnimation(name, frames, frameRate, looped, flipX, flipY);
}

void FlxAnimationController::remove(const std::string& name) {
    const Ref<FlxAnimation> animation = getByName(name);
    if (!animation) return;
    // The sprite isn't touched, so it goes on showing its last frame.
    if (curAnim_ == animation) curAnim_ = nullptr;
    // Whoever still holds the animation can play it without reaching this controller.
    animation->parent_ = nullptr;
    std::erase(animations_, animation);
}

Ref<FlxAnimation> FlxAnimationController::getByName(const std::string& name) const {
    for (const Ref<FlxAnimation>& animation : animations_)
        if (animation->name == name) return animation;
    return nullptr;
}

List<std::string> FlxAnimationController::getNameList() const {
    List<std::string> names;
    for (const Ref<FlxAnimation>& animation : animations_) names.push(animation->name);
    return names;
}

void FlxAnimationController::destroyAnimations() {
    // The member is emptied before the loop, so the controller no longer lists animations that are
    // being destroyed.
    for (const Ref<FlxAnimation>& animation : std::exchange(animations_, {})) animation->destroy();
    curAnim_ = nullptr;
}

void FlxAnimationController::findByPrefix(List<Value> matches, const std::string& prefix) const {
    for (const Ref<FlxFrame>& frame : framesOf(sprite_))
        if (frame->name.starts_with(prefix)) matches.push(frame);
}

void FlxAnimationController::play(std::optional<std::string> name, bool force, bool reversed, int frame) {
    if (!name) {
        stop();
        curAnim_ = nullptr;
        return;
    }
    const Ref<FlxAnimation> animation = getByName(*name);
    if (!animation) return traceOnce("No animation called \"" + *name + "\"");
    // An animation that becomes current has to start from `frame` even if its own flags say it is
    // already playing, so this also acts as `force` below.
    const bool isNew = animation != curAnim_;
    if (isNew && curAnim_) curAnim_->stop();
    // Must come before play(), because moved() ignores animations that aren't current and the
    // sprite would keep its old frame.
    curAnim_ = animation;
    animation->play(force || isNew, reversed, frame);
}

void FlxAnimationController::set_curAnim(Ref<FlxAnimation> animation) {
    if (animation == curAnim_) return;
    if (curAnim_) curAnim_->stop();
    curAnim_ = animation;
    // Always starts over, in the direction the animation already has.
    if (animation) animation->play(true, animation->reversed);
}

std::optional<std::string> FlxAnimationController::name() const {
    return curAnim_ ? std::optional(curAnim_->name) : std::nullopt;
}

void FlxAnimationController::set_finished(bool finished) {
    // Setting false has no effect.
    if (finished && curAnim_) curAnim_->finish();
}

void FlxAnimationController::set_paused(bool paused) {
    if (curAnim_) curAnim_->paused = paused;
}

int FlxAnimationController::numFrames() const { return int(framesOf(sprite_).size()); }

void FlxAnimationController::set_frameIndex(int index) {
    const List<Ref<FlxFrame>> frames = framesOf(sprite_);
    // The inner max keeps the upper limit from becoming -1 without frames, in which case the index
    // is 0.
    frameIndex_ = std::clamp(index, 0, std::max(0, int(frames.size()) - 1));
    // A list that isn't empty implies that there is a sprite, so the pointer needs no check of its
    // own.
    if (!frames.empty()) sprite_->set_frame(frames[frameIndex_]);
}

void FlxAnimationController::stop() {
    if (curAnim_) curAnim_->stop();
}
void FlxAnimationController::finish() {
    if (curAnim_) curAnim_->finish();
}
void FlxAnimationController::reverse() {
    if (curAnim_) curAnim_->reverse();
}
void FlxAnimationController::reset() {
    if (curAnim_) curAnim_->reset();
}

void FlxAnimationController::update(double elapsed) {
    // The local reference keeps the animation alive if a callback removes or replaces it during
    // the update. A scale of 0 halts playback, since FlxAnimation::update() ignores time that
    // isn't positive.
    if (const Ref<FlxAnimation> animation = curAnim_)
        animation->update(elapsed * timeScale * FlxG::animationTimeScale);
}

void FlxAnimationController::moved(const FlxAnimation& animation) {
    // An animation that isn't current can still be moved by whoever holds it, but must not change
    // the sprite.
    if (curAnim_ != &animation) return;
    // Done before the callback, which is given the new `frameIndex_` and finds the sprite already
    // updated.
    set_frameIndex(animation.curIndex());
    if (callback) callback(animation.name, animation.curFrame(), frameIndex_);
}

void FlxAnimationController::ended(const FlxAnimation& animation) {
    if (curAnim_ == &animation && finishCallback) finishCallback(animation.name);
}

double FlxAnimationController::durationOf(int index) const {
    const Ref<FlxFrame> frame = framesOf(sprite_)[index];
    // A result of 0 makes FlxAnimation::delay() fall back to the frame rate.
    return frame ? frame->duration : 0;
}

Ref<FlxAnimationController> FlxAnimationController::copyFrom(Ref<FlxAnimationController> other) {
    // Copying from itself would destroy the animations before they could be read.
    if (other == this) return this;
    destroyAnimations();
    for (const Ref<FlxAnimation>& original : other->animations_) {
        // The frame list is copied too, so later changes on one side don't reach the other.
        const auto copy =
            make<FlxAnimation>(this, original->name, original->frames.copy(), original->frameRate,
                               original->looped, original->flipX, original->flipY);
        // The state is copied directly instead of through play(), so no callback runs and the copy
        // continues in the middle of a frame where the original stood.
        copy->reversed = original->reversed;
        copy->finished = original->finished;
        copy->paused = original->paused;
        copy->curFrame_ = original->curFrame_;
        copy->shownFor_ = original->shownFor_;
        animations_.push_back(copy);
        // The current animation has to be the copy, since the original reports to the other
        // controller.
        if (original == other->curAnim_) curAnim_ = copy;
    }
    // Goes through the setter so that the index is limited to this sprite's frames and the sprite
    // shows the frame. The callbacks and `timeScale` aren't copied.
    set_frameIndex(other->frameIndex_);
    return this;
}

void FlxAnimationController::destroy() {
    destroyAnimations();
    callback = nullptr;
    finishCallback = nullptr;
    // From here on framesOf() returns an empty list, so later calls find no frames instead of
    // reaching for the sprite.
    sprite_ = nullptr;
}
