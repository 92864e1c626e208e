#include "display/Program.h"

#include "core/Log.h"

#include <epoxy/gl.h>

#include <algorithm>

namespace {
constexpr const char* fragmentHeader = R"(
varying float openfl_Alphav;
varying vec4 openfl_ColorMultiplierv;
varying vec4 openfl_ColorOffsetv;
varying vec2 openfl_TextureCoordv;
uniform bool openfl_HasColorTransform;
uniform vec2 openfl_TextureSize;
uniform sampler2D bitmap;
uniform bool hasTransform;
uniform bool hasColorTransform;
vec4 flixel_texture2D(sampler2D bitmap, vec2 coord) {
    vec4 color = texture2D(bitmap, coord);
    if (!hasTransform) return color;
    if (color.a == 0.0) return vec4(0.0);
    if (!hasColorTransform) return color * openfl_Alphav;
    color = clamp(vec4(color.rgb / color.a, color.a) * openfl_ColorMultiplierv + openfl_ColorOffsetv, 0.0, 1.0);
    return color.a > 0.0 ? vec4(color.rgb * color.a, color.a) * openfl_Alphav : vec4(0.0);
}
)";

constexpr const char* vertexHeader = R"(
attribute float alpha;
attribute vec4 colorMultiplier;
attribute vec4 colorOffset;
attribute vec4 openfl_Position;
attribute vec2 openfl_TextureCoord;
const float openfl_Alpha = 1.0;
const vec4 openfl_ColorMultiplier = vec4(1.0);
const vec4 openfl_ColorOffset = vec4(0.0);
varying float openfl_Alphav;
varying vec4 openfl_ColorMultiplierv;
varying vec4 openfl_ColorOffsetv;
varying vec2 openfl_TextureCoordv;
uniform mat4 openfl_Matrix;
uniform bool openfl_HasColorTransform;
uniform vec2 openfl_TextureSize;
uniform bool hasTransform;
uniform bool hasColorTransform;
)";

constexpr const char* vertexBody = R"(
    openfl_Alphav = openfl_Alpha * alpha;
    openfl_TextureCoordv = openfl_TextureCoord;
    openfl_ColorMultiplierv = openfl_ColorMultiplier;
    openfl_ColorOffsetv = openfl_ColorOffset;
    if (hasColorTransform) {
        openfl_ColorMultiplierv = colorMultiplier;
        openfl_ColorOffsetv = colorOffset / 255.0;
    }
    gl_Position = openfl_Matrix * openfl_Position;
)";

constexpr const char* standardFragment =
    "#pragma header\nvoid main() { gl_FragColor = flixel_texture2D(bitmap, openfl_TextureCoordv); }";
constexpr const char* standardVertex = "#pragma header\nvoid main() {\n#pragma body\n}";

constexpr const char* plainFragment = R"(
varying vec2 place;
varying vec4 tint;
uniform sampler2D bitmap;
void main() { gl_FragColor = texture2D(bitmap, place) * tint; }
)";
constexpr const char* darkeningFragment = R"(
varying vec2 place;
varying vec4 tint;
uniform sampler2D bitmap;
void main() {
    vec4 color = texture2D(bitmap, place) * tint;
    gl_FragColor = vec4(color.rgb + (1.0 - color.a), color.a);
}
)";
constexpr const char* plainVertex = R"(
attribute vec4 openfl_Position, colorMultiplier;
attribute vec2 openfl_TextureCoord;
varying vec2 place;
varying vec4 tint;
uniform mat4 openfl_Matrix;
void main() {
    place = openfl_TextureCoord;
    tint = colorMultiplier;
    gl_Position = openfl_Matrix * openfl_Position;
}
)";

int componentCount(GLenum type) {
    switch (type) {
    case GL_FLOAT_VEC2:
    case GL_INT_VEC2:
    case GL_BOOL_VEC2: return 2;
    case GL_FLOAT_VEC3:
    case GL_INT_VEC3:
    case GL_BOOL_VEC3: return 3;
    case GL_FLOAT_VEC4:
    case GL_INT_VEC4:
    case GL_BOOL_VEC4:
    case GL_FLOAT_MAT2: return 4;
    case GL_FLOAT_MAT3: return 9;
    case GL_FLOAT_MAT4: return 16;
    default: return 1;
    }
}

// Replaces a pragma by `text`, written on a single line, so that the line numbers in error messages match the
// author's file.
std::string expand(std::string source, const std::string& pragma, std::string text) {
    const std::size_t at = source.find("#pragma " + pragma);
    if (at == source.npos) return source;
    std::ranges::replace(text, '\n', ' ');
    return source.replace(at, std::min(source.find('\n', at), source.size()) - at, text);
}

unsigned compile(GLenum kind, const std::string& source, const char* version, std::string& log) {
    const bool hasVersion = source.find("#version") != source.npos;
    const std::string text = hasVersion ? source : std::string(version) + "\n#line 0\n" + source;
    const char* characters = text.c_str();
    const unsigned shader = glCreateShader(kind);
    glShaderSource(shader, 1, &characters, nullptr);
    glCompileShader(shader);
    GLint done = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
    if (done) return shader;
    char message[4096] = "";
    glGetShaderInfoLog(shader, sizeof message, nullptr, message);
    log += message;
    glDeleteShader(shader);
    return 0;
}

unsigned link(const std::string& fragment, const std::string& vertex, const char* version, std::string& log) {
    const unsigned first = compile(GL_VERTEX_SHADER, vertex, version, log);
    const unsigned second = first ? compile(GL_FRAGMENT_SHADER, fragment, version, log) : 0;
    unsigned program = 0;
    if (second) {
        program = glCreateProgram();
        glAttachShader(program, first);
        glAttachShader(program, second);
        constexpr std::pair<Program::Attribute, const char*> attributes[] = {
            {Program::Position, "openfl_Position"},
            {Program::TextureCoord, "openfl_TextureCoord"},
            {Program::ObjectAlpha, "alpha"},
            {Program::Multiplier, "colorMultiplier"},
            {Program::Offset, "colorOffset"},
            {Program::Travel0, "travel0"},
            {Program::Travel1, "travel1"},
            {Program::Travel2, "travel2"},
            {Program::StageAlpha, "openfl_Alpha"},
            {Program::StageMultiplier, "openfl_ColorMultiplier"},
            {Program::StageOffset, "openfl_ColorOffset"}};
        for (const auto& [place, name] : attributes) glBindAttribLocation(program, place, name);
        glLinkProgram(program);
        GLint done = 0;
        glGetProgramiv(program, GL_LINK_STATUS, &done);
        if (!done) {
            char message[4096] = "";
            glGetProgramInfoLog(program, sizeof message, nullptr, message);
            log += message;
            glDeleteProgram(program);
            program = 0;
        }
    }
    glDeleteShader(first);
    glDeleteShader(second);
    return program;
}
}

Program::Program(unsigned id) : id_(id), matrix_(glGetUniformLocation(id, "openfl_Matrix")) {
    GLint count = 0;
    glGetProgramiv(id, GL_ACTIVE_UNIFORMS, &count);
    constexpr std::string_view ours[] = {"bitmap",       "openfl_Matrix",     "openfl_TextureSize",
                                         "hasTransform", "hasColorTransform", "openfl_HasColorTransform"};
    for (GLint i = 0; i < count; ++i) {
        char name[256];
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(id, i, sizeof name, nullptr, &size, &type, name);
        std::string plainName = name;
        if (plainName.ends_with("[0]")) plainName.resize(plainName.size() - 3);
        if (std::ranges::find(ours, plainName) != std::end(ours) || plainName.starts_with("gl_")) continue;
        Uniform uniform{plainName, type, size, glGetUniformLocation(id, name), {}};
        if (type != GL_SAMPLER_2D)
            for (int element = 0; element < size; ++element) {
                float numbers[16];
                const std::string place = plainName + (size > 1 ? "[" + std::to_string(element) + "]" : "");
                glGetUniformfv(id, glGetUniformLocation(id, place.c_str()), numbers);
                uniform.initial.insert(uniform.initial.end(), numbers, numbers + componentCount(type));
            }
        uniforms_.push_back(uniform);
    }
}

Program::~Program() { glDeleteProgram(id_); }

Ref<Program> Program::get(const std::string& fragment, const std::string& vertex, const std::string& name) {
    static auto& programs = *new std::unordered_map<std::string, Ref<Program>>;
    auto [place, isNew] = programs.try_emplace(fragment + '\0' + vertex);
    if (!isNew) return place->second;
    const std::string fragmentText =
        expand(fragment.empty() ? standardFragment : fragment, "header", fragmentHeader);
    const std::string vertexText =
        expand(expand(vertex.empty() ? standardVertex : vertex, "header", vertexHeader), "body", vertexBody);
    std::string log;
    unsigned id = link(fragmentText, vertexText, "#version 120", log);
    std::string laterLog;
    if (!id) id = link(fragmentText, vertexText, "#version 330 compatibility", laterLog);
    if (id)
        place->second = new Program(id);
    else
        traceError("Shader " + name + (name.empty() ? "" : " ") + "does not compile:\n" + log);
    return place->second;
}

const Ref<Program>& Program::plain() {
    static auto& program = *new Ref<Program>(get(plainFragment, plainVertex));
    return program;
}

const Ref<Program>& Program::darkening() {
    static auto& program = *new Ref<Program>(get(darkeningFragment, plainVertex));
    return program;
}

const Ref<Program>& Program::standard() {
    static auto& program = *new Ref<Program>(get("", ""));
    return program;
}

int Program::uniform(const std::string& name) const {
    auto [place, isNew] = locations_.try_emplace(name, -1);
    if (isNew) place->second = glGetUniformLocation(id_, name.c_str());
    return place->second;
}

void Program::use(const float (&projection)[16]) const {
    glUseProgram(id_);
    glUniformMatrix4fv(matrix_, 1, GL_FALSE, projection);
}
