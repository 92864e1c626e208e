// The "Meta" tab: the characters of the preview, and the list of files that songs preload.
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "objects/Character.h"
#include "states/editors/StageEditorState.h"
#include "states/editors/content/PageBuilder.h"
#include "states/editors/content/PreloadListSubState.h"
#include "states/editors/content/loadFileList.h"

void StageEditorState::addMetaTab() {
    PageBuilder page(UI_box->getTab("Meta")->menu);
    page.addButton(10, 20, "Preload List", [this] { openPreloadList(); });
    List<std::string> characters = loadFileList("characters/", "data/characterList.txt");
    if (characters.empty()) characters.push("");
    const auto addMenu = [&](double y, const char* label, const Role& role) {
        const auto choose = [this, &role](int, const std::string& name) {
            if (name.empty()) return;
            if (stageJson["_editorMeta"].isNull()) {
                const Record defaults;
                for (const Role& each : roles) defaults.set(each.type, each.defaultCharacter);
                stageJson.set("_editorMeta", defaults);
            }
            stageJson["_editorMeta"].set(role.type, name);
            work_.markChanged();
            changeCharacter(role, name);
        };
        this->*role.menu = page.addMenu(10, y, label, characters.copy(), choose);
        (this->*role.menu)->set_selectedLabel((this->*role.character)->curCharacter);
    };
    addMenu(200, "Player:", *roleOf("boyfriend"));
    addMenu(140, "Girlfriend:", *roleOf("gf"));
    addMenu(80, "Opponent:", *roleOf("dad"));
}

void StageEditorState::openPreloadList() {
    // Leave out the pictures of the stage's objects, because songs preload them anyway.
    List<std::string> pictures;
    for (const Ref<StageEditorMetaSprite>& entry : stageSprites)
        if (const Value image = entry->data.get("image"); entry->isEditable() && image.isText())
            pictures.push("images/" + image.asText());
    Map others;
    if (const auto preload = stageJson["preload"].to<Record>())
        preload.forEach([&](const std::string& key, const Value& filters) {
            if (!pictures.contains(key)) others.set(key, filters);
        });
    const auto onSave = [this](const Map& list) {
        const Record preload;
        list.forEach([&](const Value& key, const Value& filters) { preload.set(key.toText(), filters); });
        set("preload", preload);
        showOutput("Saved new Preload List with " + std::to_string(list.size()) + " files/folders!");
    };
    openSubState(make<PreloadListSubState>(onSave, pictures, others));
}
