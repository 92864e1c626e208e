/*
 * Dims the screen and draws the key list and a legend of note data over the note splash editor.
 * create lays out the texts once; update then waits for a key to close, and still accepts the save
 * command by passing it to the editor beneath. That editor has to be the current state, because
 * the save goes through FlxG::state.
 */
#include "states/editors/NoteSplashEditorHelpSubState.h"

#include "backend/Controls.h"
#include "backend/ui/Backdrop.h"
#include "flixel/FlxG.h"
#include "flixel/input/keyboard/FlxKey.h"
#include "flixel/input/keyboard/FlxKeyboard.h"
#include "flixel/text/FlxText.h"
#include "states/editors/NoteSplashEditorState.h"
#include "states/editors/content/wantsToSave.h"

const Class& NoteSplashEditorHelpSubState::classTable() {
    static const Class& table =
        define<NoteSplashEditorHelpSubState, MusicBeatSubstate>("states.editors.NoteSplashEditorHelpSubState")
            .constructor<>();
    return table;
}

void NoteSplashEditorHelpSubState::create() {
    static constexpr int size = 32;
    constexpr const char* lines[] = {"Click on a Strum or Press Space",
                                     "to spawn a Splash",
                                     "",
                                     "Arrow Keys - Move Offset",
                                     "Hold Shift - Move Offsets 10x faster",
                                     "",
                                     "",
                                     "Ctrl + C - Copy Current Offset",
                                     "Ctrl + V - Paste Copied Offset on Current Splash",
                                     "Ctrl + R - Reset Current Offset",
                                     "Ctrl + S - Save"};
    const auto addText = [this](const std::string& text, TextAlign alignment) {
        // A width of 0 lets the text take its own width, which the centring and the legend's
        // position need.
        const auto label = make<FlxText>(0, 0, 0, text, size);
        label->set_alignment(alignment);
        label->setBorderStyle(FlxTextBorderStyle::OutlineFast, FlxColor::BLACK);
        label->scrollFactor.set(0, 0);
        add(label);
        return label;
    };

    add(makeVeil(0.6));
    // Centres the block vertically: 11 lines of 32 pixels take 352, so on a screen 720 high they
    // start at 184.
    double y = (FlxG::height - double(std::size(lines)) * size) / 2;
    for (const char* line : lines) {
        // An empty line gets no text object but still takes up its height.
        if (*line) {
            const auto text = addText(line, TextAlign::Center);
            text->screenCenter(FlxAxes::X);
            text->set_y(y);
        }
        y += size;
    }
    const auto legend =
        addText("NOTE DATAS:\nLEFT: 0 and 4\nDOWN: 1 and 5\nUP: 2 and 6\nRIGHT: 3 and 7", TextAlign::Right);
    legend->setPosition(FlxG::width - legend->width() - 5, FlxG::height - legend->height() - 5);
    MusicBeatSubstate::create();
}

void NoteSplashEditorHelpSubState::update(double elapsed) {
    MusicBeatSubstate::update(elapsed);
    // Asked once and kept, since the answer decides both the save and the closing.
    const bool saves = wantsToSave();
    if (saves) FlxG::state.as<NoteSplashEditorState>()->saveSplash();
    if (saves || controls()->BACK() || FlxG::keys->justPressed(FlxKey::F1)) close();
}
