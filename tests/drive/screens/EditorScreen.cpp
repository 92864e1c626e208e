#include "EditorScreen.h"

#include "states/editors/content/ExitConfirmationPrompt.h"
#include "states/editors/content/showErrors.h"

const Class& EditorScreen::classTable() {
    using Me = EditorScreen;
    static const Class& table = define<Me, MusicBeatState>("tests.EditorScreen")
                                    .constructor<>()
                                    .field("text", &Me::text)
                                    .field("isTorn", &Me::isTorn)
                                    .field("outputTxt", &Me::outputTxt)
                                    .field("fileDialog", &Me::fileDialog)
                                    .property("unsavedProgress", &Me::hasUnsavedWork)
                                    .method("edit", &Me::edit)
                                    .method("save", &Me::save)
                                    .method("open", &Me::open)
                                    .method("leave", &Me::leave);
    return table;
}

void EditorScreen::create() {
    MusicBeatState::create();
    set_bgColor(int(0xFF404860));
    outputTxt = make<OutputLine>();
    add(outputTxt);
    fileDialog = make<FileDialogHandler>();
    fileDialog->folder = "tweaks/tweak1/data";
    showErrors([this](const std::string& message) { outputTxt->show(message, true); });
    work_.guardWindow(ExitConfirmationPrompt::beforeExit);
}

void EditorScreen::update(double elapsed) {
    MusicBeatState::update(elapsed);
    if (isTorn) throw Error("the text is torn");
}

void EditorScreen::edit(const std::string& text) {
    this->text = text;
    work_.note();
}

void EditorScreen::save() {
    work_.startSave();
    fileDialog->save(
        "notes.txt", text,
        [this] {
            work_.finishSave();
            outputTxt->show("Saved to: " + *fileDialog->path);
        },
        nullptr, [this] { outputTxt->show(fileDialog->problem, true); });
}

void EditorScreen::open() {
    fileDialog->open(
        {}, {}, nullptr,
        [this] {
            work_.ask(Prompt::beforeLoss, [this, loaded = *fileDialog->data] {
                text = loaded;
                work_.forget();
            });
        },
        nullptr, [this] { outputTxt->show(fileDialog->problem, true); });
}

void EditorScreen::leave() { work_.ask(ExitConfirmationPrompt::beforeExit, ExitConfirmationPrompt::exit); }

void EditorScreen::destroy() {
    fileDialog->destroy();
    MusicBeatState::destroy();
}
