// A figure or a part of it: layers of key frames. Their elements are pieces of the sprite map or other
// symbols.
#pragma once

#include "core/core.h"
#include "display/DrawList.h"
#include "flixel/math/FlxPoint.h"

class FlxSymbol final : public Object {
public:
    static const Class& classTable();
    void init(std::string name, const Value& timeline);

    struct Element {
        std::string name;
        bool isSymbol = false;
        Matrix matrix;
        Tint tint;
        // How a symbol follows the time of the symbol that contains it.
        enum class Loop { Loop, PlayOnce, SingleFrame } loop = Loop::Loop;
        int firstFrame = 0;
    };
    struct KeyFrame {
        int start = 0, duration = 1;
        std::string label;
        std::vector<Element> elements;
    };
    // Mask layers aren't drawn.
    struct Layer {
        bool isMask = false;
        std::vector<KeyFrame> frames;
        const KeyFrame* at(int frame) const;
    };

    std::string name;
    int length = 0;            // in frames
    std::vector<Layer> layers; // the topmost first

    // The frames from this label up to the next one; empty when there is no such label.
    List<int> framesOf(std::string_view label) const;
};

// The name and pivot of a symbol that is placed on the stage.
class SymbolParameters final : public Object {
public:
    static const Class& classTable();
    std::string name;
    FlxPoint transformationPoint{this};
};

// A symbol that is placed on the stage, with its transform. (FlxSymbol::Element is a part of another symbol.)
class FlxElement final : public Object {
public:
    static const Class& classTable();
    Ref<SymbolParameters> symbol = make<SymbolParameters>();
    Matrix matrix;
    void destroy() {}
};

// Reads a member of exported data, which has either a long or a short name.
Value exported(const Value& from, const char* longName, const char* shortName);
Matrix exportedMatrix(const Value& matrix);
// Applies the colour transform `first`, then `next`.
Tint combined(const Tint& first, const Tint& next);
