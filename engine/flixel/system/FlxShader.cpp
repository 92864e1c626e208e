/*
 * Holds the GLSL sources of a shader and the values for its uniforms. When a source is set, the
 * uniform declarations are read from its text and `data_` gets a ShaderParameter under each name
 * found, so values can be set before anything is compiled. program() compiles when it is first
 * needed, and again after a source change. apply() then walks the uniforms of the compiled
 * program, looks up the parameters by name and sends their values or textures to OpenGL.
 */
#include "flixel/system/FlxShader.h"

#include "openfl/display/BitmapData.h"

#include <epoxy/gl.h>

#include <array>
#include <cctype>

const Class& ShaderParameter::classTable() {
    static const Class& table = define<ShaderParameter, Object>("openfl.display.ShaderParameter")
                                    .field("value", &ShaderParameter::value)
                                    .field("input", &ShaderParameter::input);
    return table;
}

const Class& FlxShader::classTable() {
    using Me = FlxShader;
    static const Class& table =
        define<Me, Shading>("flixel.system.FlxShader")
            .constructor<std::optional<std::string>, std::optional<std::string>>({nullptr, nullptr})
            .property("glFragmentSource", &Me::glFragmentSource, &Me::set_glFragmentSource, &Me::fragment_)
            .property("glVertexSource", &Me::glVertexSource, &Me::set_glVertexSource, &Me::vertex_)
            .property("data", &Me::data);
    return table;
}

void FlxShader::init(std::optional<std::string> fragment, std::optional<std::string> vertex) {
    fragment_ = fragment;
    vertex_ = vertex;
    findUniforms();
}

void FlxShader::set_glFragmentSource(std::optional<std::string> source) {
    fragment_ = source;
    findUniforms();
}

void FlxShader::set_glVertexSource(std::optional<std::string> source) {
    vertex_ = source;
    findUniforms();
}

namespace {
// Splits a source into words and punctuation characters. Leaves out comments.
std::vector<std::string> tokensOf(const std::string& source) {
    std::vector<std::string> tokens;
    const auto isLetter = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; };
    for (std::size_t at = 0; at < source.size();) {
        if (source.compare(at, 2, "//") == 0) {
            at = std::min(source.find('\n', at), source.size());
        } else if (source.compare(at, 2, "/*") == 0) {
            // A block comment without an end swallows the rest of the source.
            const std::size_t end = source.find("*/", at + 2);
            at = end == source.npos ? source.size() : end + 2;
        } else if (isLetter(source[at])) {
            const std::size_t start = at;
            while (at < source.size() && isLetter(source[at])) ++at;
            tokens.push_back(source.substr(start, at - start));
        } else {
            // Line ends are dropped like other spaces, and directives such as #if aren't
            // evaluated, so a uniform in a disabled part is found too.
            if (!std::isspace(static_cast<unsigned char>(source[at]))) tokens.emplace_back(1, source[at]);
            ++at;
        }
    }
    return tokens;
}

// Finds the names in declarations like "uniform lowp float a, b[2] = …;".
std::vector<std::string> findUniformsIn(const std::string& source) {
    std::vector<std::string> names;
    const std::vector<std::string> tokens = tokensOf(source);
    for (std::size_t i = 0; i < tokens.size(); ++i) {
        if (tokens[i] != "uniform") continue;
        ++i;
        while (i < tokens.size() && (tokens[i] == "lowp" || tokens[i] == "mediump" || tokens[i] == "highp"))
            ++i;
        int depth = 0;
        bool isName = true;
        // Step over the type to the first name. In `uniform vec2 a = vec2(0, 1), b;` the comma
        // between 0 and 1 is at depth 1, so only the one before b starts a new name, and the
        // result is a and b.
        for (++i; i < tokens.size() && tokens[i] != ";"; ++i) {
            if (isName) names.push_back(tokens[i]);
            isName = false;
            if (tokens[i] == "(" || tokens[i] == "[") ++depth;
            if (tokens[i] == ")" || tokens[i] == "]") --depth;
            if (tokens[i] == "," && depth == 0) isName = true;
        }
    }
    return names;
}

// Caches the names, because many shaders have the same source.
const std::vector<std::string>& uniformsOf(const std::string& source) {
    // The map is never destroyed, and its elements stay in place while it grows, so the returned
    // references remain valid.
    static auto& known = *new std::unordered_map<std::string, std::vector<std::string>>;
    const auto found = known.find(source);
    return found != known.end() ? found->second : known.emplace(source, findUniformsIn(source)).first->second;
}
}

void FlxShader::findUniforms() {
    // The old program no longer fits the sources, so make program() get another one at its next
    // call.
    isCompiled_ = false;
    program_ = nullptr;
    // Uniforms that still exist keep their values.
    const Record old = data_;
    data_ = Record();
    for (const auto& source : {fragment_, vertex_})
        if (source)
            for (const std::string& name : uniformsOf(*source))
                data_.set(name, old.has(name) ? old[name] : Value(make<ShaderParameter>()));
}

Ref<ShaderParameter> FlxShader::parameter(std::string_view name) const {
    return data_[name].to<Ref<ShaderParameter>>();
}

bool FlxShader::readMember(std::string_view name, Value& value) const {
    value = data_[name];
    return !value.isNull();
}

Program* FlxShader::program() {
    if (!isCompiled_) program_ = Program::get(fragment_.value_or(""), vertex_.value_or(""), name);
    // Set the flag even if there is no program, so that a source that fails isn't compiled again
    // at each call.
    isCompiled_ = true;
    return program_.get();
}

namespace {
double elementOf(const Value& value, std::size_t index) {
    if (!value.isList()) return value.toFloat();
    return static_cast<const ListBase&>(*value.held()).valueAt(index).toFloat();
}

void setUniform(const Program::Uniform& uniform, const Value& value) {
    // Start from the initial numbers, because OpenGL keeps uniform values in the program, and an
    // old one would otherwise remain. A vec3 that is given the list 5, 6 gets 5, 6 and its initial
    // third number. Surplus numbers are ignored.
    std::vector<float> numbers = uniform.initial;
    const std::size_t given = value.isNull()   ? 0
                              : value.isList() ? static_cast<const ListBase&>(*value.held()).length()
                                               : 1;
    for (std::size_t i = 0; i < std::min(given, numbers.size()); ++i) numbers[i] = float(elementOf(value, i));
    // The conversion to int cuts off the fraction, so 1.9 becomes 1.
    const std::vector<int> whole(numbers.begin(), numbers.end());
    // `count` is the number of array elements, not of floats: an array of two vec2 has a count of
    // 2 and takes 4 floats.
    const int place = uniform.location, count = uniform.size;
    switch (uniform.type) {
    case GL_FLOAT: return glUniform1fv(place, count, numbers.data());
    case GL_FLOAT_VEC2: return glUniform2fv(place, count, numbers.data());
    case GL_FLOAT_VEC3: return glUniform3fv(place, count, numbers.data());
    case GL_FLOAT_VEC4: return glUniform4fv(place, count, numbers.data());
    case GL_FLOAT_MAT2: return glUniformMatrix2fv(place, count, GL_FALSE, numbers.data());
    case GL_FLOAT_MAT3: return glUniformMatrix3fv(place, count, GL_FALSE, numbers.data());
    case GL_FLOAT_MAT4: return glUniformMatrix4fv(place, count, GL_FALSE, numbers.data());
    case GL_INT:
    case GL_BOOL: return glUniform1iv(place, count, whole.data());
    case GL_INT_VEC2:
    case GL_BOOL_VEC2: return glUniform2iv(place, count, whole.data());
    case GL_INT_VEC3:
    case GL_BOOL_VEC3: return glUniform3iv(place, count, whole.data());
    case GL_INT_VEC4:
    case GL_BOOL_VEC4: return glUniform4iv(place, count, whole.data());
    default: return;
    }
}
}

// The glUniform calls act on the program in use, so this shader's program has to be the current
// one by then.
void FlxShader::apply() {
    // If the shader doesn't compile, the standard shader is used, which needs none of these values.
    if (!program()) return;
    int unit = 0; // unit 0 has the object's own picture
    for (const Program::Uniform& uniform : program()->uniforms()) {
        const Ref<ShaderParameter> set = parameter(uniform.name);
        if (uniform.type != GL_SAMPLER_2D) {
            setUniform(uniform, set ? set->value : Value());
            continue;
        }
        // Samplers get units 1, 2 and so on, in the order of the program's uniforms.
        ++unit;
        glActiveTexture(GL_TEXTURE0 + unsigned(unit));
        // texture() may upload the picture, which changes the bound texture. So call it before
        // glBindTexture().
        Texture* texture = set && set->input ? set->input->texture() : nullptr;
        // Without a picture, bind a texture of one pixel, or the sampler would read what an
        // earlier draw left on this unit.
        static const auto& nothing = *new Ref<Texture>(new Texture(Image{1, 1, {0}}));
        glBindTexture(GL_TEXTURE_2D, (texture ? texture : nothing.get())->id());
        glUniform1i(uniform.location, unit);
    }
    // Go back to unit 0, so that later texture bindings don't land on the last sampler's unit.
    glActiveTexture(GL_TEXTURE0);
}
