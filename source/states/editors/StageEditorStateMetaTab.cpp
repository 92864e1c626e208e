// The "Meta" tab: the characters of the preview, and what songs load beforehand.
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUIButton.h"
#include "backend/ui/KelvoUIDropDownMenu.h"
#include "flixel/text/FlxText.h"
#include "objects/Character.h"
#include "states/editors/StageEditorState.h"
#include "states/editors/content/PreloadListSubState.h"
#include "states/editors/content/loadFileList.h"

void StageEditorState::addMetaTab() {
    const Ref<FlxSpriteGroup> page = UI_box->getTab("Meta")->menu;
    List<std::string> characters = loadFileList("characters/", "data/characterList.txt");
    if (characters.empty()) characters.push("");
    const auto addMenu = [&](const Role& role, double y, const char* label) {
        const auto choose = [this, &role](int, std::string name) {
            if (name.empty()) return;
            if (stageJson["_editorMeta"].isNull()) {
                const Record usual;
                for (const Role& each : roles) usual.set(each.type, each.usual);
                stageJson.set("_editorMeta", usual);
            }
            stageJson["_editorMeta"].set(role.type, name);
            work_.note();
            changeCharacter(role, name);
        };
        page->add(make<FlxText>(10, y - 18, 100, label));
        const auto menu = this->*role.menu = make<KelvoUIDropDownMenu>(10, y, characters.copy(), choose);
        menu->set_selectedLabel((this->*role.character)->curCharacter);
        page->add(menu);
    };
    page->add(make<KelvoUIButton>(10, 20, "Preload List", [this] { openPreloadList(); }));
    // From below, since an open list covers those under it.
    addMenu(roles[2], 200, "Player:");
    addMenu(roles[0], 140, "Girlfriend:");
    addMenu(roles[1], 80, "Opponent:");
}

void StageEditorState::openPreloadList() {
    // Songs load these in any case.
    List<std::string> pictures;
    for (const Ref<StageEditorMetaSprite>& entry : stageSprites)
        if (const Value image = entry->data.get("image"); entry->isEditable() && image.isText())
            pictures.push("images/" + image.asText());
    Map others;
    if (const auto preload = stageJson["preload"].to<Record>())
        preload.forEach([&](const std::string& key, const Value& filters) {
            if (!pictures.contains(key)) others.set(key, filters);
        });
    const auto keep = [this](const Map& list) {
        const Record preload;
        list.forEach([&](const Value& key, const Value& filters) { preload.set(key.toText(), filters); });
        set("preload", preload);
        showOutput("Saved new Preload List with " + std::to_string(list.size()) + " files/folders!");
    };
    openSubState(make<PreloadListSubState>(keep, pictures, others));
}
