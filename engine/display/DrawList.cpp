#include "display/DrawList.h"

#include "display/WindowDrawing.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cstring>

std::uint64_t DrawList::calls = 0;

namespace {
bool isWindowDrawingSkipped = false;
}

void skipWindowDrawing(bool skip) { isWindowDrawingSkipped = skip; }

const Class& Shading::classTable() {
    static const Class& table = define<Shading, Object>("openfl.display.Shader");
    return table;
}

namespace {
struct PlainVertex {
    float x, y, u, v;
    std::array<std::uint8_t, 4> color;
};
struct FullVertex {
    float x, y, u, v, alpha;
    float multiplier[4], offset[4];
};
struct ValuesVertex {
    FullVertex full;
    std::array<float, 12> values;
};

constexpr std::size_t vertexSizes[] = {sizeof(PlainVertex), sizeof(FullVertex), sizeof(ValuesVertex)};
constexpr std::size_t mostQuads = 16384; // the most for one draw call, because indexes have 16 bits

bool isFraction(float number) { return number >= 0 && number <= 1; }
std::uint8_t toByte(float fraction) { return std::uint8_t(fraction * 255 + 0.5f); }

void bindIndexes() {
    static unsigned buffer = 0;
    if (buffer) return void(glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffer));
    std::vector<std::uint16_t> indexes;
    for (std::size_t quad = 0; quad < mostQuads; ++quad)
        for (int corner : {0, 1, 2, 0, 2, 3}) indexes.push_back(std::uint16_t(quad * 4 + corner));
    glGenBuffers(1, &buffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffer);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, indexes.size() * 2, indexes.data(), GL_STATIC_DRAW);
}

void setBlend(BlendMode mode) {
    GLenum equation = GL_FUNC_ADD, source = GL_ONE, target = GL_ONE_MINUS_SRC_ALPHA;
    switch (mode) {
    case BlendMode::Add: target = GL_ONE; break;
    case BlendMode::Multiply: source = GL_DST_COLOR; break;
    case BlendMode::Screen: target = GL_ONE_MINUS_SRC_COLOR; break;
    case BlendMode::Erase: source = GL_ZERO; break;
    case BlendMode::Subtract: equation = GL_FUNC_REVERSE_SUBTRACT, target = GL_ONE; break;
    case BlendMode::Lighten: equation = GL_MAX; break;
    case BlendMode::Darken: equation = GL_MIN; break;
    default: break;
    }
    // Skip transparent pixels, because most shaders return them as black, which GL_MIN would draw. Only
    // Program::darkening() makes them white.
    (mode == BlendMode::Darken ? glEnable : glDisable)(GL_ALPHA_TEST);
    glAlphaFunc(GL_GREATER, 0);
    glBlendEquationSeparate(equation, GL_FUNC_ADD);
    glBlendFuncSeparate(source, target, mode == BlendMode::Erase ? GL_ZERO : GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

void setFloatAttribute(unsigned place, int count, std::size_t stride, std::size_t offset) {
    glEnableVertexAttribArray(place);
    glVertexAttribPointer(place, count, GL_FLOAT, GL_FALSE, GLsizei(stride), reinterpret_cast<void*>(offset));
}
}

void DrawList::clear() {
    commands_.clear();
    vertices_.clear();
}

DrawList::Command& DrawList::commandFor(const Look& look, Layout layout, bool tinted) {
    if (!commands_.empty()) {
        Command& last = commands_.back();
        const bool sameShading =
            last.shading == look.shading || (layout == Layout::WithValues && last.layout == layout &&
                                             last.shading->program() == look.shading->program());
        if (last.texture == look.texture && sameShading && last.blend == look.blend &&
            last.layout == layout && last.smooth == look.smooth && last.transformed == look.transformed &&
            last.tinted == tinted && last.quads < mostQuads)
            return last;
    }
    return commands_.emplace_back(Command{look.texture, look.shading, look.blend, layout, look.smooth,
                                          look.transformed, tinted, vertices_.size(), 0});
}

void DrawList::quad(const Look& look, const Quad& corners, const Tint& tint) {
    const bool offsets =
        tint.redOffset != 0 || tint.greenOffset != 0 || tint.blueOffset != 0 || tint.alphaOffset != 0;
    const auto append = [&](const auto& vertices, std::size_t size) {
        const auto* bytes = reinterpret_cast<const std::byte*>(&vertices);
        vertices_.insert(vertices_.end(), bytes, bytes + size);
    };
    if (!look.shading && !offsets && isFraction(tint.red) && isFraction(tint.green) &&
        isFraction(tint.blue) && isFraction(tint.alpha)) {
        ++commandFor(look, Layout::Plain, false).quads;
        const std::array<std::uint8_t, 4> color = {toByte(tint.red * tint.alpha),
                                                   toByte(tint.green * tint.alpha),
                                                   toByte(tint.blue * tint.alpha), toByte(tint.alpha)};
        PlainVertex vertices[4];
        for (std::size_t i = 0; i < 4; ++i)
            vertices[i] = {corners[i].x, corners[i].y, corners[i].u, corners[i].v, color};
        append(vertices, sizeof vertices);
        return;
    }
    const std::array<float, 12>* values = look.shading ? look.shading->vertexValues() : nullptr;
    const Layout layout = values ? Layout::WithValues : Layout::Full;
    const bool tinted = offsets || tint.red != 1 || tint.green != 1 || tint.blue != 1;
    ++commandFor(look, layout, tinted).quads;
    ValuesVertex vertex{{0,
                         0,
                         0,
                         0,
                         tint.alpha,
                         {tint.red, tint.green, tint.blue, 1},
                         {tint.redOffset, tint.greenOffset, tint.blueOffset, tint.alphaOffset}},
                        {}};
    if (values) vertex.values = *values;
    for (const Corner& c : corners) {
        vertex.full.x = c.x, vertex.full.y = c.y, vertex.full.u = c.u, vertex.full.v = c.v;
        append(vertex, vertexSizes[int(layout)]);
    }
}

void DrawList::fill(float x, float y, float width, float height, std::uint32_t color, float alpha) {
    const Tint tint{float(color >> 16 & 255) / 255, float(color >> 8 & 255) / 255, float(color & 255) / 255,
                    float(color >> 24) / 255 * alpha};
    if (tint.alpha <= 0) return;
    const Quad corners{
        {{x, y, 0, 0}, {x + width, y, 1, 0}, {x + width, y + height, 1, 1}, {x, y + height, 0, 1}}};
    quad({Texture::white().get()}, corners, tint);
}

void DrawList::draw(const Target& target, const Matrix& matrix, const std::array<int, 4>& clip) {
    if (commands_.empty() || clip[2] <= 0 || clip[3] <= 0) return;
    if (isWindowDrawingSkipped && !target.texture) {
        calls += commands_.size();
        return;
    }
    static const unsigned buffer = [] {
        unsigned buffer = 0;
        glGenBuffers(1, &buffer);
        return buffer;
    }();
    glBindFramebuffer(GL_FRAMEBUFFER, target.texture ? target.texture->framebuffer() : 0);
    glViewport(0, 0, target.width, target.height);
    glEnable(GL_BLEND);
    glEnable(GL_SCISSOR_TEST);
    // The window's rows are counted from the bottom, those of a texture from the top.
    glScissor(clip[0], target.texture ? clip[1] : target.height - clip[1] - clip[3], clip[2], clip[3]);
    const float right = 2.0f / float(target.width);
    const float down = (target.texture ? 2.0f : -2.0f) / float(target.height);
    const float projection[16] = {matrix.a * right,
                                  matrix.b * down,
                                  0,
                                  0,
                                  matrix.c * right,
                                  matrix.d * down,
                                  0,
                                  0,
                                  0,
                                  0,
                                  1,
                                  0,
                                  matrix.tx * right - 1,
                                  matrix.ty * down + (target.texture ? -1.0f : 1.0f),
                                  0,
                                  1};
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    glBufferData(GL_ARRAY_BUFFER, vertices_.size(), vertices_.data(), GL_STREAM_DRAW);
    bindIndexes();
    for (const Command& command : commands_) run(command, projection);
    for (unsigned place = 0; place <= Program::Travel2; ++place) glDisableVertexAttribArray(place);
    glDisable(GL_SCISSOR_TEST);
}

void DrawList::run(const Command& command, const float (&projection)[16]) {
    Program* program =
        command.layout == Layout::Plain
            ? (command.blend == BlendMode::Darken ? Program::darkening() : Program::plain()).get()
        : command.shading ? command.shading->program()
                          : nullptr;
    if (!program) program = Program::standard().get();
    program->use(projection);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, command.texture->id());
    command.texture->setSmooth(command.smooth);
    setBlend(command.blend);

    const std::size_t stride = vertexSizes[int(command.layout)], start = command.start;
    setFloatAttribute(Program::Position, 2, stride, start);
    setFloatAttribute(Program::TextureCoord, 2, stride, start + 8);
    if (command.layout == Layout::Plain) {
        glEnableVertexAttribArray(Program::Multiplier);
        glVertexAttribPointer(Program::Multiplier, 4, GL_UNSIGNED_BYTE, GL_TRUE, GLsizei(stride),
                              reinterpret_cast<void*>(start + offsetof(PlainVertex, color)));
    } else {
        setFloatAttribute(Program::ObjectAlpha, 1, stride, start + offsetof(FullVertex, alpha));
        setFloatAttribute(Program::Multiplier, 4, stride, start + offsetof(FullVertex, multiplier));
        setFloatAttribute(Program::Offset, 4, stride, start + offsetof(FullVertex, offset));
        if (command.layout == Layout::WithValues) {
            for (unsigned i = 0; i < 3; ++i)
                setFloatAttribute(Program::Travel0 + i, 4, stride, start + sizeof(FullVertex) + i * 16);
        } else {
            // Constant values for vertex shaders without the standard header: see Program::StageAlpha.
            for (unsigned i = 0; i < 3; ++i) glDisableVertexAttribArray(Program::Travel0 + i);
            glVertexAttrib1f(Program::StageAlpha, 1);
            glVertexAttrib4f(Program::StageMultiplier, 1, 1, 1, 1);
            glVertexAttrib4f(Program::StageOffset, 0, 0, 0, 0);
        }
        glUniform1i(program->uniform("bitmap"), 0);
        glUniform1i(program->uniform("hasTransform"), command.transformed);
        glUniform1i(program->uniform("hasColorTransform"), command.tinted);
        glUniform2f(program->uniform("openfl_TextureSize"), float(command.texture->width()),
                    float(command.texture->height()));
        if (command.shading) command.shading->apply();
    }
    glDrawElements(GL_TRIANGLES, GLsizei(command.quads * 6), GL_UNSIGNED_SHORT, nullptr);
    ++calls;
}
