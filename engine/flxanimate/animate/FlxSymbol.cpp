/*
 * Reads exported timelines into symbols and answers questions about their frames.
 * FlxSymbol::init() walks layers, key frames and elements, and readElement() turns each element
 * into either a piece of the sprite map or a reference to another symbol by name. References are
 * not resolved here, so symbols can be read in any order. Later, Layer::at() finds what a layer
 * shows at a frame, and framesOf() turns a label into frame numbers. exported(), exportedMatrix()
 * and combined() also serve the code that loads and flattens a figure.
 */
#include "flxanimate/animate/FlxSymbol.h"

#include "core/Unicode.h"
#include "flixel/util/FlxColor.h"

#include <cmath>

const Class& FlxSymbol::classTable() {
    static const Class& table = define<FlxSymbol, Object>("flxanimate.animate.FlxSymbol")
                                    .readOnly("name", &FlxSymbol::name)
                                    .readOnly("length", &FlxSymbol::length);
    return table;
}

const Class& SymbolParameters::classTable() {
    static const Class& table = define<SymbolParameters, Object>("flxanimate.animate.SymbolParameters")
                                    .field("name", &SymbolParameters::name)
                                    .field("transformationPoint", &SymbolParameters::transformationPoint);
    return table;
}

const Class& FlxElement::classTable() {
    static const Class& table = define<FlxElement, Object>("flxanimate.animate.FlxElement")
                                    .field("symbol", &FlxElement::symbol)
                                    .method("destroy", &FlxElement::destroy);
    return table;
}

// Exports use either full or abbreviated keys. The short one is also tried when the long one is
// there but holds null.
Value exported(const Value& from, const char* longName, const char* shortName) {
    const Value value = from.get(longName);
    return value.isNull() ? from.get(shortName) : value;
}

// The matrix may be a list of 6 numbers, a list of 16 (4 rows of 4), or a record from "m00" to "m33".
Matrix exportedMatrix(const Value& matrix) {
    if (matrix.isNull()) return {};
    const auto list = matrix.to<List<Value>>();
    const bool isShort = list && list.size() < 16;
    const auto number = [&](int row, int column) {
        // Row 3 holds the translation. number(3, 0) reads index 4 of a short list, index 12 of a
        // long one, or "m30" of a record.
        if (list)
            return float(list[isShort ? (row == 3 ? 4 : row * 2) + column : row * 4 + column].toFloat());
        return float(matrix.get("m" + std::to_string(row) + std::to_string(column)).toFloat());
    };
    // Only the flat part of a 4 by 4 matrix is used; depth is ignored.
    return {number(0, 0), number(0, 1), number(1, 0), number(1, 1), number(3, 0), number(3, 1)};
}

// The order matters for the offsets. An offset of 100 followed by a factor of 0.5 and an offset of
// 20 gives 70; the other way round it is 120. Callers pass the inner tint first.
Tint combined(const Tint& first, const Tint& next) {
    return {first.red * next.red,
            first.green * next.green,
            first.blue * next.blue,
            first.alpha * next.alpha,
            first.redOffset * next.red + next.redOffset,
            first.greenOffset * next.green + next.greenOffset,
            first.blueOffset * next.blue + next.blueOffset,
            first.alphaOffset * next.alpha + next.alphaOffset};
}

namespace {
// The highest frame number and duration. Larger numbers mean that the file is broken.
constexpr int longest = 100'000;

// Reads a colour transform. Ignores letter case in names and values, because it varies between exports.
Tint exportedColor(const Value& color) {
    if (!color.isRecord()) return {};
    const Record values;
    color.to<Record>().forEach(
        [&](const std::string& name, const Value& value) { values.set(lowerCase(name), value); });
    const auto number = [&](const char* longName, const char* shortName, double otherwise) {
        const Value value = exported(values, longName, shortName);
        return float(value.isNull() ? otherwise : value.toFloat());
    };
    const std::string mode = lowerCase(exported(values, "mode", "m").toText());
    if (mode == "alpha" || mode == "ca") return {.alpha = number("alphamultiplier", "am", 1)};
    if (mode == "tint" || mode == "t") {
        // A colour that can't be read counts as black.
        const int tint = FlxColor::fromString(exported(values, "tintcolor", "tc").toText()).value_or(0);
        // Mixes the colour in by its share: a red of 100 under a tint with red 200 and a
        // multiplier of 0.25 becomes 75 + 50 = 125.
        const float part = number("tintmultiplier", "tm", 0), rest = 1 - part;
        return {.red = rest,
                .green = rest,
                .blue = rest,
                .redOffset = float(FlxColor::red(tint)) * part,
                .greenOffset = float(FlxColor::green(tint)) * part,
                .blueOffset = float(FlxColor::blue(tint)) * part};
    }
    if (mode == "brightness" || mode == "cbrt") {
        // Positive values move towards white, negative ones towards black. For a channel of 100, a
        // brightness of 0.4 gives 60 + 102 = 162, and -0.4 gives 60.
        const float brightness = number("brightness", "brt", 0), rest = 1 - std::fabs(brightness);
        const float offset = std::max(brightness, 0.f) * 255;
        return {.red = rest,
                .green = rest,
                .blue = rest,
                .redOffset = offset,
                .greenOffset = offset,
                .blueOffset = offset};
    }
    if (mode == "advanced" || mode == "ad")
        return {number("redmultiplier", "rm", 1),  number("greenmultiplier", "gm", 1),
                number("bluemultiplier", "bm", 1), number("alphamultiplier", "am", 1),
                number("redoffset", "ro", 0),      number("greenoffset", "go", 0),
                number("blueoffset", "bo", 0),     number("alphaoffset", "ao", 0)};
    // An unknown mode leaves the colours as they are.
    return {};
}

FlxSymbol::Element readElement(const Value& data) {
    FlxSymbol::Element element;
    if (const Value piece = exported(data, "ATLAS_SPRITE_instance", "ASI"); !piece.isNull()) {
        element.name = exported(piece, "name", "N").to<std::string>();
        const Value matrix = exported(piece, "Matrix3D", "M3D"),
                    position = exported(piece, "Position", "POS");
        // The position counts only when there is no matrix.
        element.matrix = matrix.isNull() ? Matrix::move(float(position.get("x").toFloat()),
                                                        float(position.get("y").toFloat()))
                                         : exportedMatrix(matrix);
        return element;
    }
    const Value symbol = exported(data, "SYMBOL_Instance", "SI");
    element.isSymbol = true;
    element.name = exported(symbol, "SYMBOL_name", "SN").to<std::string>();
    element.matrix = exportedMatrix(exported(symbol, "Matrix3D", "M3D"));
    element.tint = exportedColor(exported(symbol, "color", "C"));
    const std::string type = lowerCase(exported(symbol, "symbolType", "ST").toText());
    const std::string loop = lowerCase(exported(symbol, "loop", "LP").toText());
    using Loop = FlxSymbol::Element::Loop;
    if (type == "movieclip" || type == "mc" || type == "button" || type == "b") {
        element.loop = Loop::SingleFrame; // always shows its first frame
        return element;
    }
    // Flattening adds to this number and takes a remainder, so it must not be negative, and the
    // upper limit keeps the sum within an int.
    element.firstFrame = std::clamp(exported(symbol, "firstFrame", "FF").toInt(), 0, longest);
    if (loop == "playonce" || loop == "po") element.loop = Loop::PlayOnce;
    if (loop == "singleframe" || loop == "sf") element.loop = Loop::SingleFrame;
    return element;
}

// Does nothing for a value that isn't a list, so a layer without frames or a frame without
// elements is simply empty.
template<class F> void forEachIn(const Value& list, F&& visit) {
    if (const auto entries = list.to<List<Value>>())
        for (const Value& entry : entries) visit(entry);
}
}

void FlxSymbol::init(std::string name, const Value& timeline) {
    this->name = std::move(name);
    forEachIn(exported(timeline, "LAYERS", "L"), [&](const Value& data) {
        Layer& layer = layers.emplace_back();
        const std::string type = lowerCase(exported(data, "Layer_type", "LT").toText());
        layer.isMask = type == "clipper" || type == "clp";
        forEachIn(exported(data, "Frames", "FR"), [&](const Value& frame) {
            KeyFrame& key = layer.frames.emplace_back();
            key.start = exported(frame, "index", "I").toInt();
            // A missing or zero duration becomes 1; otherwise the key frame would never be shown.
            key.duration = std::max(1, exported(frame, "duration", "DU").toInt());
            key.label = exported(frame, "name", "N").to<std::string>();
            // Checked before `length` grows. Otherwise a broken file could overflow the sum below
            // or make allFramesOf() build a huge list.
            if (key.start < 0 || key.start > longest || key.duration > longest)
                throw Error("Broken timeline");
            forEachIn(exported(frame, "elements", "E"),
                      [&](const Value& element) { key.elements.push_back(readElement(element)); });
            // The symbol is as long as its longest layer: a key frame at 10 with a duration of 5
            // makes it at least 15 frames long.
            length = std::max(length, key.start + key.duration);
        });
    });
}

const FlxSymbol::KeyFrame* FlxSymbol::Layer::at(int frame) const {
    // The end is exclusive: a start of 10 and a duration of 5 cover frames 10 to 14. If key frames
    // overlap, the first in the list wins, and a gap gives null.
    for (const KeyFrame& key : frames)
        if (frame >= key.start && frame < key.start + key.duration) return &key;
    return nullptr;
}

// With a label at 10, the next at 25 and a length of 40, the result is 10 to 24. The label at 25
// runs to the symbol's end, 39.
List<int> FlxSymbol::framesOf(std::string_view label) const {
    int start = -1, end = length;
    // If several key frames have the label, the first in layer order counts, even if another
    // starts earlier.
    for (const Layer& layer : layers)
        for (const KeyFrame& key : layer.frames)
            if (key.label == label && start < 0) start = key.start;
    List<int> frames;
    // Key frames without a label would match an empty one, so it is turned away here.
    if (start < 0 || label.empty()) return frames;
    // Labels on all layers can end the range, but one that starts on the same frame doesn't.
    for (const Layer& layer : layers)
        for (const KeyFrame& key : layer.frames)
            if (!key.label.empty() && key.start > start) end = std::min(end, key.start);
    for (int frame = start; frame < end; ++frame) frames.push(frame);
    return frames;
}
