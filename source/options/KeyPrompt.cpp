/*
 * Shows a prompt over an options page and waits for the key or button that an action should get.
 * `init()` fades in a veil and turns off the volume keys. `poll()`, called each frame with the
 * elapsed time, answers None until the player takes, cancels or deletes; for Take, the choice is
 * in `code`. `close()` removes the prompt from the page, and `destroy()` brings back the rows and
 * the volume keys. `showKey()` stands apart: it writes the name of a key or button into a text.
 */
#include "options/KeyPrompt.h"

#include "backend/ClientPrefs.h"
#include "backend/InputFormatter.h"
#include "backend/Language.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/MenuSounds.h"
#include "flixel/FlxG.h"
#include "flixel/input/gamepad/FlxGamepadManager.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/tweens/FlxTween.h"
#include "objects/Alphabet.h"
#include "options/FadingRows.h"

const Class& KeyPrompt::classTable() {
    using Me = KeyPrompt;
    static const Class& table = define<Me, FlxTypedGroup>("options.KeyPrompt")
                                    .constructor<std::string>()
                                    .field("bindingBlack", &Me::bindingBlack)
                                    .field("bindingText", &Me::bindingText)
                                    .field("bindingText2", &Me::bindingText2)
                                    .field("holdingEsc", &Me::holdingEsc);
    return table;
}

namespace {
constexpr double veil = 0.6;
using Pad = FlxGamepadInputID;

// Returns the key that the player has chosen. ESCAPE and BACKSPACE count only when they are released, because
// holding them cancels or deletes.
int chosenKey() {
    for (const int key : {FlxKey::ESCAPE, FlxKey::BACKSPACE})
        if (FlxG::keys->justReleased(key)) return key;
    const int key = FlxG::keys->firstJustPressed();
    // The press is ignored, so that the release can tell a tap from a hold: a tap chooses the key,
    // while a long hold has already cancelled or deleted.
    return key == FlxKey::ESCAPE || key == FlxKey::BACKSPACE ? FlxKey::NONE : key;
}

int chosenButton() {
    for (const int trigger : {Pad::LEFT_TRIGGER, Pad::RIGHT_TRIGGER})
        if (FlxG::gamepads->anyJustPressed(trigger)) return trigger;
    for (const Ref<FlxGamepad>& pad : FlxG::gamepads->getActiveGamepads()) {
        for (const int button : {Pad::B, Pad::BACK})
            if (pad->justReleased(button)) return button;
        const int button = pad->firstJustPressedID();
        if (button != Pad::NONE && button != Pad::B && button != Pad::BACK) return button;
    }
    return Pad::NONE;
}
}

void KeyPrompt::init(const std::string& action, std::vector<Ref<FadingRows>> rows) {
    FlxTypedGroup::init();
    rows_ = std::move(rows);
    bindingBlack = makeBox(0, 0, FlxG::width, FlxG::height, FlxColor::WHITE, 0);
    FlxTween::tween(bindingBlack, {{"alpha", veil}}, 0.35);
    add(bindingBlack);
    const auto addText = [this](double y, const std::string& text, bool isBold) {
        const auto line = make<Alphabet>(FlxG::width / 2, y, text, isBold);
        line->set_alignment(Alignment::Centered);
        add(line);
        return line;
    };
    bindingText = addText(160, Language::getPhrase("controls_rebinding", "Rebinding {1}", {action}), false);
    bindingText2 = addText(
        340, Language::getPhrase("controls_rebinding2", "Hold ESC to Cancel\nHold Backspace to Delete"),
        true);
    // Otherwise a volume key pressed as the new binding would also change the volume.
    ClientPrefs::toggleVolumeKeys(false);
    playSound("scrollMenu");
}

KeyPrompt::Answer KeyPrompt::poll(double elapsed, bool isForPads) {
    // The rows fade out as the veil fades in: at an alpha of 0.3, their opacity is 1 - 0.3 / 0.6 =
    // 0.5.
    for (const Ref<FadingRows>& rows : rows_) rows->opacity = 1 - bindingBlack->alpha() / veil;
    const bool cancels = FlxG::keys->pressed(FlxKey::ESCAPE) || FlxG::gamepads->anyPressed(Pad::B);
    const bool deletes = FlxG::keys->pressed(FlxKey::BACKSPACE) || FlxG::gamepads->anyPressed(Pad::BACK);
    if (cancels || deletes) {
        holdingEsc += elapsed;
        // With 0.125 seconds per frame, the fourth frame gives exactly 0.5 and still waits, and
        // the fifth answers.
        if (holdingEsc <= 0.5) return Answer::None;
        playSound("cancelMenu");
        // If both are held, cancelling wins over deleting.
        return cancels ? Answer::Cancel : Answer::Delete;
    }
    holdingEsc = 0;
    // While the prompt waits for a key, B can't be chosen, so tapping it cancels, too.
    if (!isForPads && FlxG::gamepads->anyJustReleased(Pad::B)) {
        playSound("cancelMenu");
        return Answer::Cancel;
    }
    code = isForPads ? chosenButton() : chosenKey();
    if (code < 0) return Answer::None;
    playSound("confirmMenu");
    return Answer::Take;
}

void KeyPrompt::close(Ref<KeyPrompt>& prompt, FlxTypedGroup& page) {
    // Clears the caller's reference first, so a second call does nothing; the local one keeps the
    // prompt alive until it is destroyed.
    const Ref<KeyPrompt> closed = std::exchange(prompt, nullptr);
    if (!closed) return;
    page.remove(closed, true);
    closed->destroy();
}

void KeyPrompt::destroy() {
    if (isDestroyed()) return;
    for (const Ref<FadingRows>& rows : std::exchange(rows_, {})) rows->opacity = 1;
    // A tween still running would go on changing the alpha of a destroyed sprite.
    FlxTween::cancelTweensOf(bindingBlack);
    FlxTypedGroup::destroy();
    ClientPrefs::reloadVolumeKeys(); // the player may have changed the volume keys
}

void showKey(const Ref<Alphabet>& text, int code, bool isButton, double widest) {
    const std::string name =
        isButton ? InputFormatter::getGamepadName(code) : InputFormatter::getKeyName(code);
    // The text may still be narrowed for an earlier, longer name.
    text->set_scaleX(1);
    text->set_text(name);
    const Ref<FlxGamepad> pad = isButton ? FlxG::gamepads->getFirstActiveGamepad() : nullptr;
    if (pad && pad->detectedModel == FlxGamepadModel::PS4 && (name == "[" || name == "]")) {
        const Ref<AlphaCharacter> symbol = text->letters[0];
        symbol->set_image("alphabet_playstation");
        symbol->updateHitbox();
        // `updateHitbox()` sets the offset anew, so the shift has to come after it.
        symbol->offset.set(symbol->offset.x() + 4, symbol->offset.y() - 5);
    }
    text->narrowTo(widest);
}
