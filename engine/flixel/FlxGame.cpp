#include "flixel/FlxGame.h"

#include "core/Background.h"
#include "core/Clock.h"
#include "display/Filters.h"
#include "flixel/FlxCamera.h"
#include "flixel/FlxG.h"
#include "flixel/sound/SoundFrontEnd.h"
#include "flixel/system/frontEnds/CameraFrontEnd.h"
#include "flixel/tweens/FlxTweenManager.h"
#include "flixel/util/FlxSave.h"
#include "flixel/util/FlxTimerManager.h"
#include "sound/Mixer.h"

#include <SDL2/SDL.h>
#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>

const Class& FlxGame::classTable() {
    static const Class& table = define<FlxGame, Object>("flixel.FlxGame")
                                    .field("focusLostFramerate", &FlxGame::focusLostFramerate)
                                    .method("setFilters", &FlxGame::setFilters);
    return table;
}

void FlxGame::init(int width, int height, std::function<Ref<FlxState>()> initialState, int updateFramerate,
                   int drawFramerate, bool /*skipSplash*/, bool startFullscreen) {
    FlxG::game = this;
    FlxG::width = width;
    FlxG::height = height;
    initialState_ = std::move(initialState);
    this->updateFramerate = updateFramerate;
    this->drawFramerate = drawFramerate;
    if (startFullscreen && window_) window_->set_fullscreen(true);
    FlxG::cameras->reset();
}

void FlxGame::setWindow(Ref<Window> window) { window_ = window; }

void FlxGame::run(Ref<Window> window) {
    setWindow(window);
    double last = Clock::now();
    while (!isOver_) {
        const double rate = isFocused_ || !autoPause_ ? drawFramerate : focusLostFramerate;
        const double next = last + 1 / std::max(1.0, rate);
        // Events are handed out as they come, so that a key counts from the time when it was pressed.
        for (double now = Clock::now(); now < next && !isOver_; now = Clock::now()) {
            window_->wait(next - now);
            takeEvents();
        }
        const double now = Clock::now();
        frame(now - last);
        last = now;
    }
}

// The whole frame, from top to bottom.
void FlxGame::frame(double seconds) {
    takeEvents();
    takeResults();
    if (isPaused_) return draw();

    FlxG::elapsed = std::min(seconds, FlxG::maxElapsed) * FlxG::timeScale;
    changeScreen();
    update(FlxG::elapsed);
    FlxG::cameras->update(FlxG::elapsed);
    // Before drawing, which may wait for the screen.
    Mixer::endFrame(seconds);
    draw();
    FlxSave::finishFrame();
    Object::sweep();
}

void FlxGame::takeEvents() {
    SDL_Event event;
    while (window_->poll(event)) {
        if (event.type == SDL_QUIT) {
            window_->onClose.dispatch();
            isOver_ = true;
        } else if (event.type == SDL_WINDOWEVENT) {
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) setFocus(false);
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) setFocus(true);
            if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) {
                if (FlxG::state) FlxG::state->onResize(window_->width(), window_->height());
                FlxG::signals->gameResized.dispatch(window_->width(), window_->height());
            }
        }
    }
}

void FlxGame::changeScreen() {
    if (!FlxG::state && !requested_) requested_ = initialState_();
    const Ref<FlxState> next = std::exchange(requested_, nullptr);
    if (!next) return;
    FlxG::signals->preStateSwitch.dispatch();
    if (FlxG::state) FlxG::state->destroy();
    FlxTimer::globalManager->clear();
    FlxTween::globalManager->clearWithScreen();
    FlxG::sound->destroy();
    FlxG::cameras->reset();
    FlxG::state = next;
    next->create();
    FlxG::signals->postStateSwitch.dispatch();
}

void FlxGame::update(double elapsed) {
    FlxG::signals->preUpdate.dispatch();
    FlxG::sound->update(elapsed);
    if (FlxTimer::globalManager->active()) FlxTimer::globalManager->update(elapsed);
    if (FlxTween::globalManager->active()) FlxTween::globalManager->update(elapsed);
    FlxG::state->tryUpdate(elapsed);
    FlxG::signals->postUpdate.dispatch();
}

Matrix FlxGame::placement() const {
    const float across = float(window_->width()) / float(FlxG::width),
                down = float(window_->height()) / float(FlxG::height);
    const float scale = std::min(across, down);
    return {scale,
            0,
            0,
            scale,
            std::floor((float(window_->width()) - float(FlxG::width) * scale) / 2),
            std::floor((float(window_->height()) - float(FlxG::height) * scale) / 2)};
}

void FlxGame::draw() {
    FlxG::signals->preDraw.dispatch();
    for (const Ref<FlxCamera>& camera : FlxG::cameras->list) camera->beginDraw();
    if (FlxG::state && FlxG::state->exists() && FlxG::state->visible()) FlxG::state->draw();

    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    const Target window{nullptr, window_->width(), window_->height()};
    const Matrix place = placement();
    if (filters_ && !filters_.empty()) {
        const int width = int(std::lround(float(FlxG::width) * place.a)),
                  height = int(std::lround(float(FlxG::height) * place.d));
        const Ref<Texture> picture = borrowSurface(width, height);
        for (const Ref<FlxCamera>& camera : FlxG::cameras->list)
            camera->render({picture.get(), width, height}, Matrix::scale(place.a, place.d));
        const Ref<Texture> result = applyFilters(filters_, picture);
        const float left = place.tx, top = place.ty, right = left + float(width),
                    bottom = top + float(height);
        DrawList whole;
        whole.quad({result.get()},
                   {{{left, top, 0, 0}, {right, top, 1, 0}, {right, bottom, 1, 1}, {left, bottom, 0, 1}}},
                   {});
        whole.draw(window, {}, {0, 0, window.width, window.height});
    } else {
        for (const Ref<FlxCamera>& camera : FlxG::cameras->list) camera->render(window, place);
    }
    FlxG::signals->postDraw.dispatch();
    FlxG::sound->drawTray(window);
    window_->swap();
}

void FlxGame::setFocus(bool focused) {
    if (focused == isFocused_) return;
    isFocused_ = focused;
    if (focused) {
        setPaused(false);
        FlxG::signals->focusGained.dispatch();
        if (FlxG::state) FlxG::state->onFocus();
    } else {
        FlxG::signals->focusLost.dispatch();
        if (FlxG::state) FlxG::state->onFocusLost();
        setPaused(autoPause_);
    }
}

void FlxGame::set_autoPause(bool pauses) {
    autoPause_ = pauses;
    if (!isFocused_) setPaused(pauses);
}

void FlxGame::setPaused(bool paused) {
    if (paused == isPaused_) return;
    isPaused_ = paused;
    Mixer::setSuspended(paused);
}
