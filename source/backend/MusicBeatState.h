// The base of all screens. It counts the beats of the song, holds the stages and the variables of scripts,
// and fades to the next screen.
#pragma once

#include "backend/BeatCounting.h"

class BaseStage;
class CustomFadeTransition;
class KelvoCamera;

class MusicBeatState : public BeatCounting<FlxState> {
public:
    static const Class& classTable();
    MusicBeatState();

    // Switches to another screen. If `nextState` is null or the current screen, rebuilds the current screen.
    static void switchState(Ref<FlxState> nextState = nullptr);
    static void resetState();
    // Starts the fade-out to the next screen. It can't be cancelled: a second call only changes which screen
    // comes next.
    static void startTransition(Ref<FlxState> nextState = nullptr);
    // Throws if the current screen isn't a MusicBeatState.
    static Ref<MusicBeatState> getState();
    static Map getVariables() { return getState()->variables; }
    // Seconds since the current screen was created. Counts twice as fast while a substate is open and the
    // screen below keeps updating.
    static double timePassedOnState;

    // Values by name: those that scripts have stored, and in PlayState also the objects of the stage file.
    Map variables;
    List<Ref<BaseStage>> stages;
    // Calls the function for each stage that exists and is active.
    void stagesFunc(Function<void(Ref<BaseStage>)> function);

    // Creates the screen's camera. create() does this, too, so only screens that need the camera earlier call
    // it.
    Ref<KelvoCamera> initKelvoCamera();
    bool _kelvoCameraInitialized = false;
    // For screens that are designed for 1280 × 720 pixels: shows the screen at this size, in the middle of
    // the game, even if the game has another size.
    void letterbox();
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
    Ref<CustomFadeTransition> fadeOut_; // null unless this screen is fading out
};
