#include "cutscenes/DialogueCharacter.h"

#include "backend/ClientPrefs.h"
#include "backend/NumberPair.h"
#include "backend/Paths.h"
#include "backend/RecordFile.h"
#include "core/Files.h"
#include "core/Log.h"
#include "flixel/FlxG.h"
#include "flixel/graphics/frames/FlxAtlasFrames.h"
#include "flixel/math/FlxRandom.h"

const Class& DialogueCharacter::classTable() {
    using Me = DialogueCharacter;
    static const Class& table = define<Me, FlxSprite>("cutscenes.DialogueCharacter")
                                    .constructor<double, double, std::optional<std::string>>({0, 0, nullptr})
                                    .constant("IDLE_POSTFIX", IDLE_POSTFIX)
                                    .constant("DEFAULT_CHARACTER", DEFAULT_CHARACTER)
                                    .constant("DEFAULT_SCALE", DEFAULT_SCALE)
                                    .field("jsonFile", &Me::jsonFile)
                                    .field("dialogueAnimations", &Me::dialogueAnimations)
                                    .field("startingPos", &Me::startingPos)
                                    .field("isGhost", &Me::isGhost)
                                    .field("curCharacter", &Me::curCharacter)
                                    .field("skiptimer", &Me::skiptimer)
                                    .field("skipping", &Me::skipping)
                                    .method("reloadCharacterJson", &Me::reloadCharacterJson)
                                    .method("reloadAnimations", &Me::reloadAnimations)
                                    .method("playAnim", &Me::playAnim, {nullptr, false})
                                    .method("animationIsLoop", &Me::animationIsLoop);
    return table;
}

void DialogueCharacter::init(double x, double y, const std::optional<std::string>& character) {
    FlxSprite::init(x, y);
    curCharacter = character.value_or(DEFAULT_CHARACTER);
    reloadCharacterJson(curCharacter);
    set_frames(Paths::getSparrowAtlas("dialogue/" + jsonFile["image"].to<std::string>()));
    reloadAnimations();
    set_antialiasing(ClientPrefs::data->antialiasing && !jsonFile["no_antialiasing"].toBool());
}

void DialogueCharacter::reloadCharacterJson(const std::string& character) {
    const auto keyOf = [](const std::string& name) { return "images/dialogue/" + name + ".json"; };
    const std::string key = keyOf(character);
    jsonFile = Record();
    for (const std::string& path : {Paths::modFolders(key), Paths::getSharedPath(key),
                                    Paths::getSharedPath(keyOf(DEFAULT_CHARACTER))}) {
        if (!Files::exists(path)) continue;
        if (const Record file = readRecord(path)) jsonFile = file;
        return;
    }
}

void DialogueCharacter::reloadAnimations() {
    dialogueAnimations.clear();
    const auto entries = jsonFile["animations"].to<List<Record>>();
    if (!entries) return;
    for (const Record& entry : entries) {
        if (!entry) continue;
        const auto name = entry["anim"].to<std::string>();
        animation->addByPrefix(name, entry["loop_name"].to<std::string>(), 24, isGhost);
        animation->addByPrefix(name + IDLE_POSTFIX, entry["idle_name"].to<std::string>(), 24, true);
        dialogueAnimations.set(name, entry);
    }
}

void DialogueCharacter::playAnim(const std::optional<std::string>& animName, bool playIdle) {
    std::string name = animName.value_or("");
    if (!dialogueAnimations.has(name) && dialogueAnimations.size() > 0) {
        const std::vector<Value> names = dialogueAnimations.keys();
        name = names[std::size_t(FlxG::random->Int(0, int(names.size()) - 1))].toText();
    }
    const Value entry = dialogueAnimations[name];
    if (!entry.isNull()) {
        const auto loop = entry.get("loop_name").to<std::string>();
        playIdle |= loop.empty() || loop == entry.get("idle_name").to<std::string>();
    }
    animation->play(playIdle ? name + IDLE_POSTFIX : name);
    const NumberPair shift = NumberPair::from(entry.get(playIdle ? "idle_offsets" : "loop_offsets"));
    offset.set(shift.x, shift.y);
    if (entry.isNull())
        trace("Offsets not found! Dialogue character is badly formatted, anim: " + name + ", " +
              (playIdle ? "idle anim" : "loop anim"));
}

bool DialogueCharacter::animationIsLoop() const {
    const auto name = animation->name();
    return name && !name->ends_with(IDLE_POSTFIX);
}
