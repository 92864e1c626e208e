/*
 * Builds a help screen from a veil and a group of texts, and shows or hides both together. The
 * text version of addHelp() lays out the labels and hands them to the other version, which adds
 * the veil first so that the texts are drawn over it. An editor passes the returned parts to
 * takeHelpKeys() before it reads its own keys. Whether the help is open is read from the veil's
 * visibility alone.
 */
#include "states/editors/content/addHelp.h"

#include "backend/ui/Backdrop.h"
#include "backend/ui/Widget.h"
#include "core/Split.h"
#include "flixel/FlxG.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/input/mouse/FlxMouse.h"
#include "flixel/text/FlxText.h"
#include "states/editors/content/addPanel.h"
#include "states/editors/content/wantsOut.h"

namespace {
// A dark veil that keeps the pointer from everything below it.
class HelpVeil final : public Widget {
public:
    void init() {
        Widget::init();
        add(makeVeil(0.6));
    }

private:
    void drawParts() override {
        Widget::drawParts();
        coverAll();
    }
};
}

Ref<FlxSprite> addHelp(FlxState& editor, const Ref<FlxSprite>& texts) {
    const auto veil = make<HelpVeil>();
    for (const Ref<FlxSprite>& part : {Ref<FlxSprite>(veil), texts}) {
        part->set_visible(false);
        addToHud(editor, part);
    }
    return veil;
}

std::pair<Ref<FlxSprite>, Ref<FlxSpriteGroup>> addHelp(FlxState& editor, const std::string& text) {
    const auto texts = make<FlxSpriteGroup>();
    const std::vector<std::string> lines = split(text, "\n");
    // The rows are spread evenly around the middle of the screen. Three lines start at row -1.5,
    // so their offsets are -1.5 * 32 + 16 = -32, then 0 and 32.
    for (double row = -0.5 * double(lines.size()); const std::string& line : lines) {
        const auto label = make<FlxText>(0, 0, 680, line, 16);
        label->set_alignment(TextAlign::Center);
        label->setBorderStyle(FlxTextBorderStyle::OutlineFast, FlxColor::BLACK);
        label->screenCenter();
        label->set_y(label->y() + row++ * 32 + 16);
        texts->add(label);
    }
    return {addHelp(editor, Ref<FlxSprite>(texts)), texts};
}

void showHelp(FlxSprite& veil, FlxSprite& texts, bool isShown) {
    veil.set_visible(isShown);
    texts.set_visible(isShown);
}

bool takeHelpKeys(FlxSprite& veil, FlxSprite& texts) {
    // The key that leaves the editor counts only while the help is open. Otherwise it is left for
    // the editor itself.
    const bool isOpen = veil.visible(),
               toggles = FlxG::keys->justPressed(FlxKey::F1) || (isOpen && wantsOut());
    if (!isOpen && !toggles) return false;
    // Must come after the keys are read above. It runs in each frame in which the help is open,
    // not just when the help opens or closes.
    FlxG::dropJustPressed();
    if (toggles) {
        FlxG::mouse->states.releaseAll(); // ends a drag
        showHelp(veil, texts, !isOpen);
    }
    return true;
}
