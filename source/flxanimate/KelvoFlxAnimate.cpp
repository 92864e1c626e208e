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

void KelvoFlxAnimate::loadAtlasEx(const Value& image, const std::optional<std::string>& spriteMap,
                                  const Value& animation) {
    if (!spriteMap) throw Error("no sprite map given");
    const std::string ending = lowerCase(CoolUtil::trim(*spriteMap));
    const bool isJsonPath = ending.ends_with(".json"), isXmlPath = ending.ends_with(".xml");

    Value data = animation;
    if (animation.isText()) {
        const std::string text = isJsonPath ? Files::readText(animation.asText()) : animation.asText();
        data = parseJson(_removeBOM(text));
    }
    const std::string map = _removeBOM(isJsonPath || isXmlPath ? Files::readText(*spriteMap) : *spriteMap);
    Value pieces;
    if (!isXmlPath) {
        try {
            pieces = parseJson(map);
        } catch (const Error&) {
            if (isJsonPath) throw;
        }
    }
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
