#include "flxanimate/KelvoFlxAnimate.h"

#include "backend/CoolUtil.h"
#include "core/Files.h"
#include "core/Json.h"
#include "core/Unicode.h"
#include "flxanimate/frames/FlxAnimateFrames.h"

const Class& KelvoFlxAnimate::classTable() {
    using Me = KelvoFlxAnimate;
    static const Class& table =
        define<Me, FlxAnimate>("flxanimate.KelvoFlxAnimate")
            .constructor<double, double, std::optional<std::string>, Value>({0, 0, nullptr, nullptr})
            .method("loadAtlasEx", &Me::loadAtlasEx, {nullptr, nullptr})
            .method(
                "_removeBOM", +[](Me&, const std::string& text) { return _removeBOM(text); })
            .method("pauseAnimation", &Me::pauseAnimation)
            .method("resumeAnimation", &Me::resumeAnimation);
    return table;
}

std::string KelvoFlxAnimate::_removeBOM(const std::string& text) {
    constexpr std::string_view mark = "\xEF\xBB\xBF";
    return text.starts_with(mark) ? text.substr(mark.size()) : text;
}

static Value parseNamed(const std::string& text, const std::string& file) {
    try {
        return parseJson(text);
    } catch (const Error& error) {
        throw Error(file + ": " + error.message());
    }
}

void KelvoFlxAnimate::loadAtlasEx(const Value& image, const std::optional<std::string>& spriteMap,
                                  const Value& animation) {
    if (!spriteMap) throw Error("no sprite map given");
    const std::string ending = lowerCase(CoolUtil::trim(*spriteMap));
    const bool isJsonPath = ending.ends_with(".json"), isXmlPath = ending.ends_with(".xml");

    Value data = animation;
    if (animation.isText()) {
        const std::string& text = animation.asText();
        data = isJsonPath ? parseNamed(Files::readText(text), text)
                          : parseNamed(_removeBOM(text), "Animation.json");
    }
    const std::string map = _removeBOM(isJsonPath || isXmlPath ? Files::readText(*spriteMap) : *spriteMap);
    const bool isJson = isJsonPath || CoolUtil::trim(map).starts_with('{');
    const Value pieces = isJson ? parseNamed(map, isJsonPath ? *spriteMap : "spritemap.json") : Value();
    set_frames(nullptr);
    anim->_loadAtlas(data);
    set_frames(pieces.isNull() ? FlxAnimateFrames::fromSparrow(map, image)
                               : FlxAnimateFrames::fromSpriteMap(pieces, image));
    origin.copyFrom(&anim->curInstance->symbol->transformationPoint);
}

void KelvoFlxAnimate::pauseAnimation() {
    if (isLoaded()) anim->pause();
}

void KelvoFlxAnimate::resumeAnimation() {
    if (isLoaded()) anim->play();
}

void KelvoFlxAnimate::draw() {
    if (isLoaded()) FlxAnimate::draw();
}
