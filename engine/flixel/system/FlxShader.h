// A shader program and the values of its uniforms. Shaders with equal sources share the compiled program, but
// not the values.
#pragma once

#include "display/DrawList.h"

class BitmapData;

// The value of a uniform: numbers or Bools in `value`, or the picture of a sampler in `input`. Null means the
// value that the shader's source gives, or 0.
class ShaderParameter final : public Object {
public:
    static const Class& classTable();
    Value value;
    Ref<BitmapData> input;
};

class FlxShader : public Shading {
public:
    static const Class& classTable();
    // If a source is null or empty, the standard source is used.
    void init(std::optional<std::string> fragment = {}, std::optional<std::string> vertex = {});

    std::optional<std::string> glFragmentSource() const { return fragment_; }
    void set_glFragmentSource(std::optional<std::string> source);
    std::optional<std::string> glVertexSource() const { return vertex_; }
    void set_glVertexSource(std::optional<std::string> source);

    std::string name; // of the shader's file, for error messages

    // The declared uniforms, each a ShaderParameter. Scripts can also read them as members of the shader.
    const Record& data() const { return data_; }
    // Null for a uniform that isn't declared.
    Ref<ShaderParameter> parameter(std::string_view name) const;

    bool readMember(std::string_view name, Value& value) const override;

    Program* program() override;
    void apply() override;

private:
    void findUniforms();

    std::optional<std::string> fragment_, vertex_;
    Record data_;
    Ref<Program> program_;
    bool isCompiled_ = false;
};
