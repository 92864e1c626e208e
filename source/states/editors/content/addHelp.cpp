#include "states/editors/content/addHelp.h"

#include "backend/ui/Backdrop.h"
#include "core/Split.h"
#include "flixel/FlxG.h"
#include "flixel/group/FlxSpriteGroup.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/text/FlxText.h"
#include "states/editors/content/addPanel.h"
#include "states/editors/content/wantsOut.h"

std::pair<Ref<FlxSprite>, Ref<FlxSpriteGroup>> addHelp(FlxState& editor, const std::string& text) {
    const Ref<FlxSprite> veil = makeVeil(0.6);
    const auto texts = make<FlxSpriteGroup>();
    const std::vector<std::string> lines = split(text, "\n");
    for (double row = -0.5 * double(lines.size()); const std::string& line : lines) {
        const auto label = make<FlxText>(0, 0, 680, line, 16);
        label->set_alignment(TextAlign::Center);
        label->setBorderStyle(FlxTextBorderStyle::OutlineFast, FlxColor::BLACK);
        label->screenCenter();
        label->set_y(label->y() + row++ * 32 + 16);
        texts->add(label);
    }
    for (const Ref<FlxSprite>& part : {veil, Ref<FlxSprite>(texts)}) {
        part->set_visible(false);
        addAbove(editor, part);
    }
    return {veil, texts};
}

bool takeHelpKeys(FlxSprite& veil, FlxSprite& texts) {
    const bool isOpen = veil.visible();
    if (!FlxG::keys->justPressed(FlxKey::F1) && !(isOpen && wantsOut())) return isOpen;
    veil.set_visible(!isOpen);
    texts.set_visible(!isOpen);
    return true;
}
