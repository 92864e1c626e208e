// A shader with its own uniform values; equal sources are compiled once.
#pragma once

#include "display/DrawList.h"

class BitmapData;

// A uniform: numbers or Bools in `value`, for a sampler a picture in `input`. Null: what the source says, or
// 0.
class ShaderParameter final : public Object {
public:
    static const Class& classTable();
    Value value;
    Ref<BitmapData> input;
};

class FlxShader : public Shading {
public:
    static const Class& classTable();
    // Null or empty: the standard stage.
    void init(std::optional<std::string> fragment = {}, std::optional<std::string> vertex = {});

    std::optional<std::string> glFragmentSource() const { return fragment_; }
    void set_glFragmentSource(std::optional<std::string> source);
    std::optional<std::string> glVertexSource() const { return vertex_; }
    void set_glVertexSource(std::optional<std::string> source);

    std::string name; // of its file, for errors

    // The declared uniforms, each a ShaderParameter. They are members of the shader, too.
    const Record& data() const { return data_; }
    // Null for one that isn't declared.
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
