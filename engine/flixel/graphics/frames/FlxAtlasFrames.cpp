#include "flixel/graphics/frames/FlxAtlasFrames.h"

#include "core/Json.h"
#include "core/Numbers.h"
#include "flixel/FlxG.h"
#include "flixel/system/frontEnds/BitmapFrontEnd.h"
#include "openfl/utils/Assets.h"

#include <pugixml.hpp>

#include <cmath>

const Class& FlxAtlasFrames::classTable() {
    static const Class& table =
        define<FlxAtlasFrames, FlxFramesCollection>("flixel.graphics.frames.FlxAtlasFrames")
            .constructor<Ref<FlxGraphic>>({nullptr})
            .staticMethod("fromSparrow", &fromSparrow)
            .staticMethod("fromTexturePackerJson", &fromTexturePackerJson, {false})
            .staticMethod("fromSpriteSheetPacker", &fromSpriteSheetPacker);
    return table;
}

namespace {
std::string textOf(const std::string& description) {
    const bool isText = description.starts_with('<') || description.starts_with('{') ||
                        description.find('\n') != description.npos;
    return isText ? description : Assets::getText(description);
}

double finiteOr0(double number) { return std::isfinite(number) ? number : 0; }
double number(std::string_view text) { return finiteOr0(parseFloat(text)); }

void untrim(FlxFrame& frame, double offsetX, double offsetY, double width, double height) {
    frame.offsetX += offsetX;
    frame.offsetY += offsetY;
    if (width > 0) frame.sourceWidth = width;
    if (height > 0) frame.sourceHeight = height;
}
}

Ref<FlxAtlasFrames> FlxAtlasFrames::fromSparrow(const Value& picture, const std::string& description) {
    const Ref<FlxGraphic> graphic = FlxG::bitmap->load(picture);
    if (!graphic) return nullptr;
    const std::string text = textOf(description);
    pugi::xml_document document;
    const auto parsed =
        document.load_buffer(text.data(), text.size(), pugi::parse_default, pugi::encoding_utf8);
    if (!parsed) throw Error("Broken sprite sheet: " + std::string(parsed.description()));

    const auto frames = make<FlxAtlasFrames>(graphic);
    for (const pugi::xml_node piece : document.document_element().children("SubTexture")) {
        const auto value = [&](const char* name) { return number(piece.attribute(name).value()); };
        const auto flag = [&](const char* name) { return piece.attribute(name).as_bool(); };
        FlxFrame& frame = *frames->addFrame(piece.attribute("name").value(), value("x"), value("y"),
                                            value("width"), value("height"), flag("rotated"));
        untrim(frame, -value("frameX"), -value("frameY"), value("frameWidth"), value("frameHeight"));
        frame.flipX = flag("flipX");
        frame.flipY = flag("flipY");
    }
    return frames;
}

Ref<FlxAtlasFrames> FlxAtlasFrames::fromTexturePackerJson(const Value& picture,
                                                          const std::string& description,
                                                          bool useFrameDuration) {
    const Ref<FlxGraphic> graphic = FlxG::bitmap->load(picture);
    if (!graphic) return nullptr;
    const Value list = parseJson(textOf(description)).get("frames");

    const auto frames = make<FlxAtlasFrames>(graphic);
    const auto add = [&](std::string name, const Value& entry) {
        const Value place = entry.get("frame"), rest = entry.get("spriteSourceSize"),
                    whole = entry.get("sourceSize");
        const auto value = [](const Value& part, const char* name) {
            return finiteOr0(part.get(name).toFloat());
        };
        const bool isRotated = entry.get("rotated").toBool();
        double width = value(place, "w"), height = value(place, "h");
        if (isRotated) std::swap(width, height);
        FlxFrame& frame = *frames->addFrame(std::move(name), value(place, "x"), value(place, "y"), width,
                                            height, isRotated);
        untrim(frame, value(rest, "x"), value(rest, "y"), value(whole, "w"), value(whole, "h"));
        if (useFrameDuration) frame.duration = value(entry, "duration") / 1000;
    };
    if (list.isRecord())
        list.to<Record>().forEach([&](const std::string& name, const Value& entry) { add(name, entry); });
    else if (const auto entries = list.to<List<Value>>())
        for (const Value& entry : entries) add(entry.get("filename").to<std::string>(), entry);
    else
        throw Error("Broken sprite sheet: no frames");
    return frames;
}

Ref<FlxAtlasFrames> FlxAtlasFrames::fromSpriteSheetPacker(const Value& picture,
                                                          const std::string& description) {
    const Ref<FlxGraphic> graphic = FlxG::bitmap->load(picture);
    if (!graphic) return nullptr;
    const std::string text = textOf(description);
    const auto frames = make<FlxAtlasFrames>(graphic);
    for (std::size_t start = 0, end; start < text.size(); start = end + 1) {
        end = std::min(text.find('\n', start), text.size());
        const std::string_view line = std::string_view(text).substr(start, end - start);
        const std::size_t equals = line.find('=');
        if (equals == line.npos) {
            if (std::ranges::all_of(line, isBlank)) continue;
            throw Error("Broken sprite sheet: " + std::string(line));
        }
        double numbers[4] = {};
        std::string_view rest = line.substr(equals + 1);
        for (double& value : numbers) {
            while (!rest.empty() && isBlank(rest.front())) rest.remove_prefix(1);
            value = number(rest);
            while (!rest.empty() && !isBlank(rest.front())) rest.remove_prefix(1);
        }
        std::string_view name = line.substr(0, equals);
        while (!name.empty() && isBlank(name.front())) name.remove_prefix(1);
        while (!name.empty() && isBlank(name.back())) name.remove_suffix(1);
        frames->addFrame(std::string(name), numbers[0], numbers[1], numbers[2], numbers[3]);
    }
    return frames;
}
