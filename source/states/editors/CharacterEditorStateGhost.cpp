// The "Ghost" tab: a still copy of one frame behind the character, to align other animations with.
#include "backend/Paths.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUISlider.h"
#include "core/Log.h"
#include "flxanimate/KelvoFlxAnimate.h"
#include "objects/Character.h"
#include "states/editors/CharacterEditorState.h"
#include "states/editors/content/PageBuilder.h"

void CharacterEditorState::addGhostUI() {
    PageBuilder page(UI_box->getTab("Ghost")->menu);
    const auto forGhosts = [this](const auto& act) {
        act(*ghost);
        if (animateGhost) act(*animateGhost);
    };
    page.addButton(25, 15, "Make Ghost", [this] { makeGhost(); });
    page.addCheckBox(125, 15, "Highlight Ghost", 100, [forGhosts](bool isLight) {
        forGhosts([light = isLight ? 125 : 0](FlxSprite& ghost) {
            ColorTransform& color = ghost.colorTransform;
            color.redOffset = color.greenOffset = color.blueOffset = light;
        });
    });
    const auto setAlpha = [this, forGhosts](double alpha) {
        ghostAlpha = alpha;
        forGhosts([alpha](FlxSprite& ghost) { ghost.set_alpha(alpha); });
    };
    page.add(make<KelvoUISlider>(15, 40, setAlpha, ghostAlpha, 0, 1))->set_label("Opacity:");
}

void CharacterEditorState::makeGhost() {
    if (!hasFrames()) return;
    ghost->set_visible(!character->isAnimateAtlas);
    if (character->isAnimateAtlas) {
        makeAtlasGhost(entryAt(curAnim));
    } else {
        ghost->set_frames(character->frames());
        ghost->set_frame(character->frame());
    }
    if (animateGhost) animateGhost->set_visible(character->isAnimateAtlas);

    FlxSprite& shown = character->isAnimateAtlas ? *animateGhost : *ghost;
    shown.setPosition(character->x(), character->y());
    shown.set_antialiasing(character->antialiasing());
    shown.set_flipX(character->flipX());
    shown.set_alpha(ghostAlpha);
    shown.scale.copyFrom(&character->scale);
    shown.origin.copyFrom(&character->origin);
    shown.offset.copyFrom(&character->offset);
    trace("created ghost image");
    // Show a message, because the ghost can't be seen yet: the character in front of it shows the same frame.
    showOutput("Ghost: " + entryAt(curAnim)["anim"].toText());
}

void CharacterEditorState::makeAtlasGhost(const Record& entry) {
    if (!animateGhost) {
        animateGhost = make<KelvoFlxAnimate>();
        animateGhost->showPivot = false;
        animateGhost->set_active(false);
        insert(int(members.indexOf(ghost)), animateGhost);
    }
    if (animateGhostImage != loadedImage_) Paths::loadAnimateAtlas(animateGhost, loadedImage_);
    animateGhostImage = loadedImage_;
    const auto indices = entry["indices"].to<List<int>>();
    animateGhost->anim->addBySymbolIndices("anim", entry["name"].toText(),
                                           indices && !indices.empty() ? indices : nullptr, 0, false);
    animateGhost->anim->play("anim", true, false, character->atlas->anim->curFrame());
    animateGhost->pauseAnimation();
}
