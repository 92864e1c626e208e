// The "Data" tab: game over, note colours and skins.
#include "backend/CoolUtil.h"
#include "backend/CurrentSong.h"
#include "backend/ui/KelvoUICheckBox.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "core/Log.h"
#include "objects/NoteSkin.h"
#include "states/editors/ChartingState.h"
#include "states/editors/content/PageBuilder.h"

void ChartingState::addDataTab() {
    PageBuilder page = pageOf("Data");
    const auto addText = [&](double x, double y, const char* label, const char* field,
                             const Function<void(std::string)>& onChange) {
        const auto input = page.addField(x, y, label, 120, onChange);
        input->name = field;
        return input;
    };
    const auto addSound = [&](double y, const char* label, const char* field) {
        return addText(10, y, label, field, [field](const std::string& text) {
            if (CoolUtil::trim(text).empty())
                CurrentSong::SONG.remove(field);
            else
                CurrentSong::SONG.set(field, text);
        });
    };
    gameOverSndInputText = addSound(65, "Game Over Death Sound (sounds/):", "gameOverSound");
    gameOverLoopInputText = addSound(105, "Game Over Loop Music (music/):", "gameOverLoop");
    gameOverRetryInputText = addSound(145, "Game Over Retry Music (music/):", "gameOverEnd");
    noRGBCheckBox = page.addCheckBox(10, 180, "Disable Note RGB", 100, [this](bool) { updateNotesRGB(); });

    // An empty skin name is saved as null. Empty game over names are removed from the chart instead.
    noteTextureInputText = addText(10, 220, "Note Texture:", "arrowSkin", nullptr);
    noteTextureInputText->unfocus = [this] { changeSkin(CoolUtil::trim(noteTextureInputText->text())); };
    noteSplashesInputText =
        addText(150, 220, "Note Splashes Texture:", "splashSkin", [](const std::string& text) {
            CurrentSong::SONG.set("splashSkin", CoolUtil::trim(text).empty() ? Value() : Value(text));
        });
    gameOverCharDropDown =
        page.addMenu(10, 25, "Game Over Character:", nullptr, [](int, const std::string& name) {
            if (name.empty())
                CurrentSong::SONG.remove("gameOverChar");
            else
                CurrentSong::SONG.set("gameOverChar", name);
            trace("selected " + name);
        });
}

void ChartingState::showData() {
    const Record chart = CurrentSong::SONG;
    for (const Ref<KelvoUIInputText>& input :
         {gameOverSndInputText, gameOverLoopInputText, gameOverRetryInputText, noteTextureInputText,
          noteSplashesInputText})
        input->set_text(chart[*input->name].to<std::string>());
    gameOverCharDropDown->set_selectedLabel(chart["gameOverChar"].to<std::string>());
    noRGBCheckBox->set_checked(chart["disableNoteRGB"].toBool());
}

void ChartingState::changeSkin(const std::string& skin) {
    if (skin == CurrentSong::chart().arrowSkin()) return;
    CurrentSong::SONG.set("arrowSkin", skin.empty() ? Value() : Value(skin));
    const std::string file = "\"images/" + skin + ".png\"";
    if (!skin.empty() && !NoteSkin::exists(skin)) return showOutput("ERROR: " + file + " not found.", true);
    for (const Ref<MetaNote>& note : notes) {
        note->reloadNote(note->texture().value_or(""));
        note->fitToCell();
        positionNoteXByData(note);
    }
    repositionNotes();
    createReceptors();
    showOutput(skin.empty() ? "Reloaded notes to default texture" : "Reloaded notes to: " + file);
}
