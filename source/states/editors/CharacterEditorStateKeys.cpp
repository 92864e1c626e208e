// The camera, and the keys and mouse that move it and the selected animation.
#include "backend/KelvoCamera.h"
#include "backend/NumberPair.h"
#include "backend/ui/KelvoUIInputText.h"
#include "backend/ui/KeyRepeat.h"
#include "core/Numbers.h"
#include "flixel/FlxG.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "flixel/math/FlxMath.h"
#include "flixel/text/FlxText.h"
#include "flxanimate/KelvoFlxAnimate.h"
#include "objects/Character.h"
#include "states/editors/CharacterEditorState.h"
#include "states/editors/content/addHelp.h"
#include "states/editors/content/animationTexts.h"
#include "states/editors/content/enterEditor.h"
#include "states/editors/content/moveFreely.h"
#include "states/editors/content/wantsOut.h"
#include "states/editors/content/wantsToSave.h"
#include "states/enterSong.h"

void CharacterEditorState::update(double elapsed) {
    MusicBeatState::update(elapsed);
    if (wantsToSave())
        saveCharacter();
    else if (!KelvoUIInputText::focusOn())
        takeKeys(elapsed);
    showFrames();
}

void CharacterEditorState::takeKeys(double elapsed) {
    const FlxKeyboard& keys = *FlxG::keys;
    if (takeHelpKeys(*helpBg, *helpTexts)) return;
    moveFreely(*camEditor, {1, 0.1, 3}, elapsed);
    cameraZoomText->set_text("Zoom: " + numberText(FlxMath::roundDecimal(camEditor->zoom(), 2)) + "x");

    const int way = keys.justPressed(FlxKey::W) ? -1 : keys.justPressed(FlxKey::S) ? 1 : 0;
    if (way != 0 && anims.size() > 1) {
        playAnimation(FlxMath::wrap(curAnim + way, 0, int(anims.size()) - 1));
        updateText();
        if (animationTexts(*this) == knownTexts_) showAnimation(curAnim); // don't overwrite typed text
    }
    moveOffset(elapsed);
    stepFrames(elapsed);
    if (keys.justPressed(FlxKey::F12)) silhouettes->set_visible(!silhouettes->visible());
    if (wantsOut()) work_.askBeforeExit([this] { leave(); });
}

void CharacterEditorState::leave() {
    if (!_goToPlayState) return leaveEditor();
    FlxG::mouse->set_visible(false);
    enterSong();
}

void CharacterEditorState::moveOffset(double elapsed) {
    const FlxKeyboard& keys = *FlxG::keys;
    const NumberPair before{character->offset.x(), character->offset.y()},
        steps = offsetSteps(holdingArrowsTime, elapsed), drag = drag_.delta();
    NumberPair offset{before.x + steps.x - drag.x, before.y + steps.y - drag.y};
    const Record entry = entryAt(curAnim);
    if (!entry || !hasFrames()) return;
    if (holdsControl()) {
        const bool pastes = keys.justPressed(FlxKey::V), resets = keys.justPressed(FlxKey::R);
        if (keys.justPressed(FlxKey::C)) {
            copiedOffset = offset.list();
        } else if (pastes || resets) {
            undoOffsets = offset.list();
            offset = pastes ? NumberPair::from(copiedOffset) : NumberPair();
        } else if (keys.justPressed(FlxKey::Z) && undoOffsets) {
            offset = NumberPair::from(undoOffsets);
        }
    }
    // Files hold whole numbers, so drop the fraction on each axis on which the offset was moved.
    if (offset.x != before.x) offset.x = std::trunc(offset.x);
    if (offset.y != before.y) offset.y = std::trunc(offset.y);
    if (offset.x == before.x && offset.y == before.y) return;
    character->offset.set(offset.x, offset.y);
    character->addOffset(entry["anim"].toText(), offset.x, offset.y);
    // An animation's name may be listed more than once, and songs use the offset of the last entry. So change
    // all of these entries, not only the selected one.
    for (const Value& listed : anims)
        if (listed.get("anim") == entry["anim"]) listed.set("offsets", offset.list());
    work_.markChanged();
    updateText();
}

void CharacterEditorState::stepFrames(double elapsed) {
    if (!hasFrames()) return;
    const FlxKeyboard& keys = *FlxG::keys;
    if (keys.justPressed(FlxKey::SPACE))
        character->playAnim(std::string(character->getAnimationName()), true);

    const bool isTapped = keys.justPressed(FlxKey::A) || keys.justPressed(FlxKey::D);
    if (isTapped || !keys.anyPressed({FlxKey::A, FlxKey::D})) holdingFrameTime = 0;
    if (!keys.anyPressed({FlxKey::A, FlxKey::D})) return;
    const int steps = isTapped + keyRepeats(holdingFrameTime, elapsed);
    if (steps == 0) return;
    character->set_animPaused(true);
    const int way = (keys.pressed(FlxKey::A) ? -1 : 1) * steps * (keys.pressed(FlxKey::SHIFT) ? 4 : 1);
    if (character->isAnimateAtlas) {
        FlxAnim& player = *character->atlas->anim;
        player.set_curFrame(FlxMath::wrap(player.curFrame() + way, 0, player.length() - 1));
    } else {
        FlxAnimation& player = *character->animation->curAnim();
        player.set_curFrame(FlxMath::wrap(player.curFrame() + way, 0, player.numFrames() - 1));
    }
}

void CharacterEditorState::showFrames() {
    if (!hasFrames()) {
        frameAdvanceText->set_text("ERROR: No Animation Found");
        return frameAdvanceText->set_color(FlxColor::RED);
    }
    const bool isAtlas = character->isAnimateAtlas;
    const int frame =
                  isAtlas ? character->atlas->anim->curFrame() : character->animation->curAnim()->curFrame(),
              count =
                  isAtlas ? character->atlas->anim->length() : character->animation->curAnim()->numFrames();
    frameAdvanceText->set_text("Frames: ( " + std::to_string(frame) + " / " + std::to_string(count - 1) +
                               " )");
    frameAdvanceText->set_color(FlxColor::WHITE);
}

void CharacterEditorState::updatePointerPos(bool snap) {
    const Ref<FlxPoint> middle = character->getMidpoint();
    const NumberPair own = NumberPair::from(character->cameraPosition);
    cameraFollowPointer->setPosition(middle->x() + (character->isPlayer ? -100 - own.x : 150 + own.x),
                                     middle->y() - 100 + own.y);
    if (!snap) return;
    const Ref<FlxPoint> point = cameraFollowPointer->getMidpoint();
    camEditor->scroll.set(point->x() - FlxG::width / 2., point->y() - FlxG::height / 2.);
}
