// Quads in the order in which they are to be drawn, joined into as few drawing calls as their looks allow.
#pragma once

#include "display/BlendMode.h"
#include "display/Matrix.h"
#include "display/Program.h"
#include "display/Texture.h"

#include <array>

// What a shader object gives to whoever draws with it.
class Shading : public Object {
public:
    static const Class& classTable();
    // Null: as without a shader.
    virtual Program* program() = 0;
    // Sets its uniforms; called when the drawing is done, with the program in use.
    virtual void apply() = 0;
    // Values that go with each quad instead (attributes `travel0` to `travel2`), so that objects with other
    // values still share a drawing call.
    virtual const std::array<float, 12>* travelling() { return nullptr; }
};

struct Look {
    Texture* texture = nullptr;
    Shading* shading = nullptr;
    BlendMode blend = BlendMode::Normal;
    bool smooth = false;
    // False for whole pictures that go through a filter: shaders then see the bare texels.
    bool transformed = true;
};

// Colour transform: multipliers, then offsets in 0 to 255.
struct Tint {
    float red = 1, green = 1, blue = 1, alpha = 1;
    float redOffset = 0, greenOffset = 0, blueOffset = 0, alphaOffset = 0;
};

struct Corner {
    float x, y; // in pixels of the target
    float u, v; // in 0 to 1 of the texture
};

// Where drawing goes: the window, or a texture.
struct Target {
    Texture* texture = nullptr;
    int width = 0, height = 0;
};

class DrawList {
public:
    using Quad = std::array<Corner, 4>; // around the shape

    void quad(const Look& look, const Quad& corners, const Tint& tint);
    // A rectangle of one colour.
    void fill(float x, float y, float width, float height, std::uint32_t color, float alpha = 1);
    bool empty() const { return commands_.empty(); }
    void clear();
    // Draws all of it, moved by the matrix and cut to the rectangle (x, y, width, height) of the target.
    void draw(const Target& target, const Matrix& matrix, const std::array<int, 4>& clip);

    // Drawing calls since the program began, for measuring.
    static std::uint64_t calls;

private:
    enum class Layout : std::uint8_t { Plain, Full, Travelling };
    struct Command {
        Ref<Texture> texture;
        Ref<Shading> shading;
        BlendMode blend;
        Layout layout;
        bool smooth, transformed, tinted;
        std::size_t start, quads; // start in bytes
    };
    Command& commandFor(const Look& look, Layout layout, bool tinted);
    void run(const Command& command, const float (&projection)[16]);

    std::vector<Command> commands_;
    std::vector<std::byte> vertices_;
};
