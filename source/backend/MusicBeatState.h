// The base of all screens: it follows the song's clock, holds what scripts and stages need, and goes over to
// the next screen behind a fade.
#pragma once

#include "backend/BeatCounting.h"

class BaseStage;
class CustomFadeTransition;
class KelvoCamera;

class MusicBeatState : public BeatCounting<FlxState> {
public:
    static const Class& classTable();
    MusicBeatState();

    // Null and the current screen itself mean the current screen, built anew.
    static void switchState(Ref<FlxState> nextState = nullptr);
    static void resetState();
    // The way there through a fade-out, which nothing takes back: a second call only changes its target.
    static void startTransition(Ref<FlxState> nextState = nullptr);
    // The current screen.
    static Ref<MusicBeatState> getState();
    static Map getVariables() { return getState()->variables; }
    // Seconds since the current screen was created; twice as quick under an overlay over a screen that goes
    // on.
    static double timePassedOnState;

    // Values that scripts keep under a name.
    Map variables;
    List<Ref<BaseStage>> stages;
    // Calls the function for each stage that takes part.
    void stagesFunc(Function<void(Ref<BaseStage>)> function);

    // Screens that need the camera itself call this before the base create().
    Ref<KelvoCamera> initKelvoCamera();
    bool _kelvoCameraInitialized = false;
    // For screens whose pictures fill 1280 × 720: they keep to the middle of a game of another shape.
    void keepShape();
    static constexpr int artWidth = 1280, artHeight = 720;

    void create() override;
    void update(double elapsed) override;
    void stepHit() override;
    void beatHit() override;
    void sectionHit() override;
    void openSubState(Ref<FlxSubState> subState) override;
    void closeSubState() override;
    void destroy() override;

private:
    friend class CustomFadeTransition;
    Ref<CustomFadeTransition> fadeOut_; // while it leads away from here
};
