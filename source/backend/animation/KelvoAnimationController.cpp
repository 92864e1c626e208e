#include "backend/animation/KelvoAnimationController.h"

#include "flixel/FlxG.h"
#include "flixel/FlxSprite.h"

const Class& KelvoAnimationController::classTable() {
    static const Class& table =
        define<KelvoAnimationController, FlxAnimationController>("backend.animation.KelvoAnimationController")
            .constructor<Ref<FlxSprite>>()
            .field("followGlobalSpeed", &KelvoAnimationController::followGlobalSpeed);
    return table;
}

void KelvoAnimationController::update(double elapsed) {
    const double speed = timeScale * (followGlobalSpeed ? FlxG::animationTimeScale : 1);
    if (const Ref<FlxAnimation> playing = curAnim()) playing->update(elapsed * speed);
}
