#include "EditorScreen.h"

#include "backend/Mods.h"
#include "backend/ui/Backdrop.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUIInputText.h"
#include "states/editors/content/FileDialogHandler.h"
#include "states/editors/content/OutputLine.h"
#include "states/editors/content/PageBuilder.h"
#include "states/editors/content/addPanel.h"
#include "states/editors/content/enterEditor.h"
#include "states/editors/content/wantsOut.h"
#include "states/editors/content/wantsToSave.h"

const Class& EditorScreen::classTable() {
    using Me = EditorScreen;
    static const Class& table = define<Me, MusicBeatState>("tests.EditorScreen")
                                    .constructor<>()
                                    .field("text", &Me::text)
                                    .field("UI_box", &Me::UI_box)
                                    .field("textInputText", &Me::textInputText)
                                    .field("outputTxt", &Me::outputTxt)
                                    .field("fileDialog", &Me::fileDialog)
                                    .property("unsavedProgress", &Me::unsavedProgress)
                                    .field("isTorn", &Me::isTorn)
                                    .method("showOutput", &Me::showOutput, {false})
                                    .method("save", &Me::save)
                                    .method("open", &Me::open);
    return table;
}

void EditorScreen::create() {
    add(makeBackdrop(int(0xFF404860)));
    fileDialog = make<FileDialogHandler>(bound(this, &EditorScreen::showOutput));
    fileDialog->folder = Mods::inCurrent("data");
    UI_box = addPanel(*this, 40, 60, 250, 120, {"Text"});
    addTextTab();
    outputTxt = make<OutputLine>();
    add(outputTxt);
    enterEditor(bound(this, &EditorScreen::showOutput), work_);
    MusicBeatState::create();
}

void EditorScreen::addTextTab() {
    PageBuilder page(UI_box->getTab("Text")->menu, [this] { work_.markChanged(); });
    textInputText =
        page.addField(10, 30, "Text:", 200, [this](const std::string& text) { this->text = text; });
    page.addButton(10, 60, "Open", [this] { open(); });
    page.addButton(130, 60, "Save", [this] { save(); });
}

void EditorScreen::update(double elapsed) {
    MusicBeatState::update(elapsed);
    if (wantsToSave())
        save();
    else if (!KelvoUIInputText::focusOn() && wantsOut())
        work_.askBeforeExit(leaveEditor);
    if (isTorn) throw Error("the text is torn");
}

void EditorScreen::showOutput(const std::string& message, bool isError) { outputTxt->show(message, isError); }

void EditorScreen::save() {
    if (!fileDialog->isFree()) return;
    work_.startSave();
    fileDialog->save("notes.txt", text, [this] {
        work_.finishSave();
        showOutput("Saved to: " + *fileDialog->path);
    });
}

void EditorScreen::open() {
    if (!fileDialog->isFree()) return;
    fileDialog->open({}, {}, nullptr, [this] {
        work_.askBeforeLoss([this, loaded = *fileDialog->data] {
            text = loaded;
            textInputText->set_text(text);
            work_.forget();
        });
    });
}

void EditorScreen::destroy() {
    fileDialog->destroy();
    MusicBeatState::destroy();
}
