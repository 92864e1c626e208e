// The entries of the stage, and the list that shows them.
#include "backend/Paths.h"
#include "backend/StageData.h"
#include "backend/ui/KelvoUIBox.h"
#include "backend/ui/KelvoUIButton.h"
#include "backend/ui/KelvoUIRadioGroup.h"
#include "core/Json.h"
#include "core/Log.h"
#include "flixel/util/FlxColor.h"
#include "haxe/format/JsonPrinter.h"
#include "objects/Character.h"
#include "states/editors/StageEditorState.h"
#include "states/editors/content/PageBuilder.h"

#include <unordered_set>

void StageEditorState::addSpriteListBox() {
    PageBuilder page(spriteList_box->getTab("Sprite List")->menu);
    spriteListRadioGroup = page.add(make<KelvoUIRadioGroup>(10, 10, nullptr, 25, 18, false, 200));
    spriteListRadioGroup->onClick = [this] {
        trace("Selected sprite: " + getSelected(false)->label());
        updateSelectedUI();
    };
    page.addButton(265, -20, "Move Up", [this] { moveEntry(1); });
    page.addButton(265, 10, "Move Down", [this] { moveEntry(-1); });
    page.addButton(265, 40, "New", [this] { showPopup(true); })->paint(FlxColor::GREEN);
    page.addButton(265, 70, "Duplicate", [this] { duplicate(); })->paint(FlxColor::BLUE);
    page.addButton(265, 100, "Delete", [this] { deleteSelected(); })->paint(FlxColor::RED);
}

StageEditorState::Entries StageEditorState::buildEntries() const {
    Entries entries;
    std::unordered_set<const Role*> placed;
    const auto add = [&](const Value& data) {
        const Role* role = roleOf(data.get("type").toText());
        // A character that the file lists twice is shown only at the first entry.
        const bool isNew = role && placed.insert(role).second;
        entries.push(make<StageEditorMetaSprite>(data, isNew ? this->*role->character : nullptr));
    };
    if (const auto objects = stageJson["objects"].to<List<Value>>()) {
        StageData::readPictures(objects, true);
        for (const Value& data : objects) add(data);
    }
    for (const Role& role : roles)
        if (!placed.contains(&role)) add(Record{{"type", role.type}});
    return entries;
}

void StageEditorState::updateSpriteList() {
    const Entries old = std::exchange(stageSprites, buildEntries());
    std::unordered_set<std::string> inUse;
    const auto imageOf = [](const Ref<StageEditorMetaSprite>& entry) {
        return entry->data.get("image").toText();
    };
    for (const Ref<StageEditorMetaSprite>& entry : stageSprites) inUse.insert(imageOf(entry));
    for (const Ref<StageEditorMetaSprite>& entry : old)
        if (inUse.insert(imageOf(entry)).second) Paths::forgetImage(imageOf(entry));
    updateSpriteListRadio(nullptr);
    updateSelectedUI();
}

void StageEditorState::updateSpriteListRadio(const Ref<StageEditorMetaSprite>& selected) {
    List<std::string> labels;
    for (std::size_t i = stageSprites.size(); i-- > 0;) labels.push(stageSprites[i]->label());
    spriteListRadioGroup->set_labels(labels);
    const std::ptrdiff_t place = stageSprites.indexOf(selected);
    spriteListRadioGroup->set_checked(place < 0 ? -1 : int(labels.size() - place) - 1);
    spriteList_box->resize(250, std::min(int(labels.size()), 19) * 25 + 35);
}

Ref<StageEditorMetaSprite> StageEditorState::entryAt(int row) const {
    return row < 0 ? nullptr : stageSprites[std::ptrdiff_t(stageSprites.size()) - row - 1];
}

Ref<StageEditorMetaSprite> StageEditorState::getSelected(bool onlyEditable) const {
    const Ref<StageEditorMetaSprite> entry = entryAt(spriteListRadioGroup->checked());
    return entry && onlyEditable && !entry->isEditable() ? nullptr : entry;
}

void StageEditorState::moveEntry(int way) {
    const Ref<StageEditorMetaSprite> entry = getSelected(false);
    const std::ptrdiff_t place = stageSprites.indexOf(entry), next = place + way;
    if (!entry || next < 0 || next >= std::ptrdiff_t(stageSprites.size())) return;
    stageSprites.removeAt(place);
    stageSprites.insert(next, entry);
    updateSpriteListRadio(entry);
    work_.markChanged();
}

void StageEditorState::duplicate() {
    const Ref<StageEditorMetaSprite> entry = getSelected();
    if (!entry) return;
    // Copied through JSON, so that the copy doesn't share lists with the original.
    const Record copy = parseJson(jsonText(entry->data)).to<Record>();
    const Value name = copy["name"];
    copy.set("name", name.isNull() ? findUnoccupiedName() : findUnoccupiedName(name.toText() + "_copy"));
    insertMeta(make<StageEditorMetaSprite>(copy), 1);
}

void StageEditorState::deleteSelected() {
    const Ref<StageEditorMetaSprite> entry = getSelected(false);
    if (!entry || entry->isCharacter()) return;
    const int row = spriteListRadioGroup->checked();
    stageSprites.remove(entry);
    updateSpriteListRadio(entryAt(std::min(row, int(stageSprites.size()) - 1)));
    updateSelectedUI();
    work_.markChanged();
}

void StageEditorState::insertMeta(const Ref<StageEditorMetaSprite>& entry, int offset) {
    const std::ptrdiff_t selected = stageSprites.indexOf(getSelected(false));
    const std::ptrdiff_t place = selected < 0 ? stageSprites.size() : selected + offset;
    stageSprites.insert(place, entry);
    updateSpriteListRadio(entry);
    showPopup(false);
    updateSelectedUI();
    work_.markChanged();
}

std::string StageEditorState::findUnoccupiedName(const std::string& prefix) const {
    std::unordered_set<std::string> names;
    for (const Ref<StageEditorMetaSprite>& entry : stageSprites)
        names.insert(entry->data.get("name").toText());
    int number = 1;
    while (names.contains(prefix + std::to_string(number))) ++number;
    return prefix + std::to_string(number);
}
