#include "backend/MusicBeatState.h"

#include "backend/BaseStage.h"
#include "backend/Controls.h"
#include "backend/CustomFadeTransition.h"
#include "backend/KelvoCamera.h"
#include "backend/Mods.h"
#include "backend/ui/WidgetFocus.h"
#include "flixel/FlxG.h"
#include "flixel/addons/transition/FlxTransitionableState.h"
#include "flixel/system/frontEnds/CameraFrontEnd.h"
#include "flixel/util/FlxSave.h"

namespace {
constexpr double fadeTime = 0.5;
}

double MusicBeatState::timePassedOnState = 0;

const Class& MusicBeatState::classTable() {
    using Me = MusicBeatState;
    static const Class& table = withCounting(define<Me, FlxState>("backend.MusicBeatState"))
                                    .constructor<>()
                                    .field("_kelvoCameraInitialized", &Me::_kelvoCameraInitialized)
                                    .needed("variables", &Me::variables)
                                    .needed("stages", &Me::stages)
                                    .method("create", &Me::create)
                                    .method("stagesFunc", &Me::stagesFunc)
                                    .method("initKelvoCamera", &Me::initKelvoCamera)
                                    .statics("timePassedOnState", &timePassedOnState)
                                    .staticMethod("getState", &getState)
                                    .staticMethod("getVariables", &getVariables)
                                    .staticMethod("switchState", &switchState, {nullptr})
                                    .staticMethod("resetState", &resetState)
                                    .staticMethod("startTransition", &startTransition, {nullptr});
    return table;
}

MusicBeatState::MusicBeatState() = default;

Ref<MusicBeatState> MusicBeatState::getState() {
    const Ref<MusicBeatState> screen = FlxG::state.as<MusicBeatState>();
    if (FlxG::state && !screen) throw Error("Invalid Cast");
    return screen;
}

void MusicBeatState::switchState(Ref<FlxState> nextState) {
    if (!nextState || nextState == FlxG::state) return resetState();
    if (std::exchange(FlxTransitionableState::skipNextTransIn, false)) {
        // Drop the callback of a running fade-out. If the fade ended in this frame, it would switch to
        // another screen.
        CustomFadeTransition::finishCallback = nullptr;
        FlxG::switchState(nextState);
    } else {
        startTransition(nextState);
    }
}

void MusicBeatState::resetState() {
    if (std::exchange(FlxTransitionableState::skipNextTransIn, false)) {
        CustomFadeTransition::finishCallback = nullptr;
        FlxG::resetState();
    } else {
        startTransition();
    }
}

void MusicBeatState::startTransition(Ref<FlxState> nextState) {
    const Ref<MusicBeatState> screen = FlxG::state.as<MusicBeatState>();
    if (!screen || !screen->fadeOut_) {
        const auto fade = make<CustomFadeTransition>(fadeTime, false);
        FlxG::state->openSubState(fade);
        if (screen) screen->fadeOut_ = fade;
    }
    if (!nextState || nextState == FlxG::state)
        CustomFadeTransition::finishCallback = [] { FlxG::resetState(); };
    else
        CustomFadeTransition::finishCallback = [nextState] { FlxG::switchState(nextState); };
}

void MusicBeatState::openSubState(Ref<FlxSubState> subState) {
    WidgetFocus::end();
    if (!fadeOut_) return FlxState::openSubState(subState);
    if (subState && subState != fadeOut_) subState->destroy();
}

void MusicBeatState::closeSubState() {
    if (!fadeOut_) FlxState::closeSubState();
}

Ref<KelvoCamera> MusicBeatState::initKelvoCamera() {
    const auto camera = make<KelvoCamera>();
    FlxG::cameras->reset(camera);
    FlxG::cameras->setDefaultDrawTarget(camera, true);
    _kelvoCameraInitialized = true;
    return camera;
}

void MusicBeatState::letterbox() {
    if (!_kelvoCameraInitialized) initKelvoCamera();
    FlxG::camera->setPosition((FlxG::width - artWidth) / 2, (FlxG::height - artHeight) / 2);
    FlxG::camera->setSize(artWidth, artHeight);
}

void MusicBeatState::create() {
    const bool skipsFade = FlxTransitionableState::skipNextTransOut;
    Mods::updatedOnState = false;
    if (!_kelvoCameraInitialized) initKelvoCamera();
    FlxState::create();
    // If a script has just requested a substate, don't fade in: the fade would replace that substate.
    if (!skipsFade && !isSubStateRequested()) openSubState(make<CustomFadeTransition>(fadeTime, true));
    FlxTransitionableState::skipNextTransOut = false;
    timePassedOnState = 0;
}

void MusicBeatState::update(double elapsed) {
    timePassedOnState += elapsed;
    count();
    if (const Record save = FlxG::save->data) save.set("fullscreen", FlxG::fullscreen());
    stagesFunc([elapsed](Ref<BaseStage> stage) { stage->update(elapsed); });
    FlxState::update(elapsed);
}

void MusicBeatState::stepHit() {
    stagesFunc([this](Ref<BaseStage> stage) {
        stage->curStep = curStep;
        stage->curDecStep = curDecStep;
        stage->stepHit();
    });
    BeatCounting::stepHit();
}

void MusicBeatState::beatHit() {
    stagesFunc([this](Ref<BaseStage> stage) {
        stage->curBeat = curBeat;
        stage->curDecBeat = curDecBeat;
        stage->beatHit();
    });
}

void MusicBeatState::sectionHit() {
    stagesFunc([this](Ref<BaseStage> stage) {
        stage->curSection = curSection;
        stage->sectionHit();
    });
}

void MusicBeatState::stagesFunc(Function<void(Ref<BaseStage>)> function) {
    // By index: a stage added during the loop is called, too.
    for (std::size_t i = 0; i < stages.size(); ++i)
        if (const Ref<BaseStage> stage = stages[std::ptrdiff_t(i)];
            stage && stage->exists() && stage->active())
            function(stage);
}

void MusicBeatState::destroy() {
    // If this screen's fade-out hasn't ended, drop its callback. Otherwise the next fade would call it and
    // leave the next screen.
    if (FlxG::state == this) CustomFadeTransition::finishCallback = nullptr;
    fadeOut_ = nullptr;
    FlxState::destroy();
    variables.clear(); // scripts may have stored this screen in it, which would then never be freed
}
