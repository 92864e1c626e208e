#include "objects/AlphaCharacter.h"

#include "backend/ClientPrefs.h"
#include "backend/NumberPair.h"
#include "backend/Paths.h"
#include "backend/RecordFile.h"
#include "core/Files.h"
#include "core/Log.h"
#include "core/Unicode.h"
#include "flixel/graphics/frames/FlxAtlasFrames.h"
#include "objects/Alphabet.h"

const Class& AlphaCharacter::classTable() {
    using Me = AlphaCharacter;
    static const Class& table =
        define<Me, FlxSprite>("objects.AlphaCharacter")
            .constructor<double, double>({0, 0})
            .property("image", &Me::image, &Me::set_image, &Me::image_)
            .property("parent", &Me::parent, &Me::set_parent)
            .field("alignOffset", &Me::alignOffset)
            .field("letterOffset", &Me::letterOffset)
            .field("row", &Me::row)
            .field("rowWidth", &Me::rowWidth)
            .field("character", &Me::character)
            .field("curLetter", &Me::curLetter)
            .method("setupAlphaCharacter", &Me::setupAlphaCharacter, {nullptr, nullptr})
            .method("updateLetterOffset", &Me::updateLetterOffset)
            .statics("allLetters", &allLetters)
            .staticMethod("isTypeAlphabet", &isTypeAlphabet)
            .staticMethod("loadAlphabetData", &loadAlphabetData, {"alphabet"});
    return table;
}

Map AlphaCharacter::allLetters;

namespace {
std::string firstCharacter(const std::string& text) {
    return text.empty() ? text : text.substr(0, firstCodePoint(text).bytes);
}
}

void AlphaCharacter::loadAlphabetData(const std::string& request) {
    const std::string standard = "images/alphabet.json", own = Paths::getSharedPath(standard);
    std::string path = Paths::getPath("images/" + request + ".json");
    if (!Files::exists(path)) path = Paths::getPath(standard);
    if (!readLetters(path) && path != own) readLetters(own);
    if (!allLetters.has("?")) allLetters.set("?", Record{{"anim", "question"}});
}

bool AlphaCharacter::readLetters(const std::string& path) {
    allLetters = {};
    try {
        const Record data = requireRecord(path);
        const auto allowed = data["allowed"].to<std::string>();
        for (std::size_t i = 0; i < allowed.size();) {
            const std::string character = firstCharacter(allowed.substr(i, 4));
            if (character != " ") allLetters.set(lowerCase(character), nullptr);
            i += character.size();
        }
        if (const auto characters = data["characters"].to<Record>())
            characters.forEach([](const std::string& name, const Value& letter) {
                const std::string key = firstCharacter(lowerCase(name));
                const Value anim = letter.get("animation"), normal = letter.get("normal"),
                            bold = letter.get("bold");
                if (!allLetters.has(key) || (anim.isNull() && normal.isNull() && bold.isNull())) return;
                allLetters.set(key, Record{{"anim", anim}, {"offsets", normal}, {"offsetsBold", bold}});
            });
        if (allLetters.size() == 0) throw Error(path + " contains no letters");
        trace("Reloaded letters successfully (" + path + ")!");
    } catch (const std::exception& error) {
        const std::string text = std::string("Error on loading alphabet data: ") + error.what();
        traceError(text);
        trace(text);
    }
    return allLetters.size() > 0;
}

bool AlphaCharacter::isTypeAlphabet(const std::string& character) {
    if (character.empty()) return false;
    const char32_t code = firstCodePoint(character).code;
    return (code >= 'A' && code <= 'Z') || (code >= 'a' && code <= 'z') ||
           (code >= 192 && code <= 255 && code != 215 && code != 247);
}

void AlphaCharacter::init(double x, double y, const Ref<FlxFramesCollection>& sheet) {
    FlxSprite::init(x, y);
    image_ = "alphabet";
    set_frames(sheet ? sheet : Paths::getSparrowAtlas(image_));
    // Keep a reference to the newest sheet. Otherwise it would be read again for each menu, because no letter
    // uses it between two menus.
    static auto& kept = *new Ref<FlxFramesCollection>;
    kept = frames();
    set_antialiasing(ClientPrefs::data->antialiasing);
}

std::string AlphaCharacter::set_image(const std::string& name) {
    const bool isFirst = !frames();
    const std::optional<std::string> playing = animation->name();
    image_ = name;
    set_frames(Paths::getSparrowAtlas(name));
    if (isFirst) return name;
    if (const Ref<Alphabet> text = parent()) scale.set(text->scaleX(), text->scaleY());
    alignOffset = 0;
    if (playing && show(*playing)) updateHitbox();
    return name;
}

bool AlphaCharacter::show(const std::string& name) {
    animation->addByPrefix(name, name, 24);
    if (!animation->exists(name)) return false;
    animation->play(name, true);
    return true;
}

void AlphaCharacter::setupAlphaCharacter(double x, double y, const std::optional<std::string>& character,
                                         std::optional<bool> bold) {
    setPosition(x, y);
    if (const Ref<Alphabet> text = parent()) {
        bold = bold.value_or(text->bold);
        scale.set(text->scaleX(), text->scaleY());
    }
    if (character) {
        this->character = *character;
        const std::string lower = lowerCase(*character);
        curLetter = allLetters[allLetters.has(lower) ? lower : "?"];
        letterOffset = {0, 0};
        std::string form = " normal";
        if (bold.value_or(false))
            form = " bold";
        else if (isTypeAlphabet(lower))
            form = lower == *character ? " lowercase" : " uppercase";
        const Value name = curLetter.get("anim");
        if (!show((name.isNull() ? lower : name.toText()) + form))
            show(form == " bold" ? "question bold" : "question normal");
    }
    updateHitbox();
}

void AlphaCharacter::updateHitbox() {
    FlxSprite::updateHitbox();
    alignOffset = 0;
    updateLetterOffset();
}

void AlphaCharacter::updateLetterOffset() {
    const std::optional<std::string> shown = animation->name();
    if (!shown) return trace("No picture of the letter " + character);
    const bool isBold = shown->ends_with("bold");
    if (const Value own = curLetter.get(isBold ? "offsetsBold" : "offsets"); !own.isNull())
        letterOffset = NumberPair::from(own).list();
    // Align letters of different heights at the bottom of the line.
    const double lineHeight = (isBold ? 110 : 70) * scale.y();
    offset.set(offset.x() + letterOffset[0] * scale.x(),
               offset.y() + letterOffset[1] * scale.y() - (lineHeight - height()));
}
