// Collects textured quads and draws them in the order in which they were added. Consecutive quads with the
// same Look usually share a draw call.
#pragma once

#include "display/BlendMode.h"
#include "display/Matrix.h"
#include "display/Program.h"
#include "display/Texture.h"

#include <array>

// A shader as the drawing code sees it: a program and the values of its uniforms.
class Shading : public Object {
public:
    static const Class& classTable();
    // Null: draw as if there were no shader.
    virtual Program* program() = 0;
    // Sets the program's uniforms. Called while the program is bound, just before it draws quads. If
    // program() is null, the standard program is bound.
    virtual void apply() = 0;
    // Values that are stored in the vertices (as the attributes `travel0` to `travel2`) instead of in
    // uniforms. Sprites with different values can then still share a draw call. Null when there are none.
    virtual const std::array<float, 12>* vertexValues() { return nullptr; }
};

struct Look {
    Texture* texture = nullptr;
    Shading* shading = nullptr;
    BlendMode blend = BlendMode::Normal;
    bool smooth = false;
    // False for whole pictures that go through a filter: their shader gets the texels without any colour
    // transform.
    bool transformed = true;
};

// Colour transform: multipliers, then offsets from -255 to 255.
struct Tint {
    float red = 1, green = 1, blue = 1, alpha = 1;
    float redOffset = 0, greenOffset = 0, blueOffset = 0, alphaOffset = 0;
};

struct Corner {
    float x, y; // position, before the matrix of draw() is applied
    float u, v; // texture coordinates, 0 to 1
};

// Where drawing goes: into `texture`, or into the window if `texture` is null.
struct Target {
    Texture* texture = nullptr;
    int width = 0, height = 0;
};

class DrawList {
public:
    using Quad = std::array<Corner, 4>; // in order around the shape

    void quad(const Look& look, const Quad& corners, const Tint& tint);
    // Adds a rectangle of one colour (0xAARRGGBB).
    void fill(float x, float y, float width, float height, std::uint32_t color, float alpha = 1);
    bool empty() const { return commands_.empty(); }
    void clear();
    // Draws all quads, transformed by the matrix and clipped to the rectangle (x, y, width, height) of the
    // target.
    void draw(const Target& target, const Matrix& matrix, const std::array<int, 4>& clip);

    // Number of draw calls since the program began, for tests and benchmarks.
    static std::uint64_t calls;

private:
    enum class Layout : std::uint8_t { Plain, Full, WithValues };
    struct Command {
        Ref<Texture> texture;
        Ref<Shading> shading;
        BlendMode blend;
        Layout layout;
        bool smooth, transformed, tinted;
        std::size_t start, quads; // `start` is a position in `vertices_`, in bytes
    };
    Command& commandFor(const Look& look, Layout layout, bool tinted);
    void run(const Command& command, const float (&projection)[16]);

    std::vector<Command> commands_;
    std::vector<std::byte> vertices_;
};
