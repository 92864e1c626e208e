// A shader whose sources are given at run time, for example by a mod. Its uniforms are set by name.
#pragma once

#include "flixel/graphics/tile/FlxGraphicsShader.h"

class FlxRuntimeShader final : public FlxGraphicsShader {
public:
    static const Class& classTable();

    // The getters return null for a uniform that isn't declared or hasn't been set. Setting a uniform that
    // isn't declared logs a warning once.
    std::optional<double> getFloat(const std::string& name) const { return first<double>(name); }
    void setFloat(const std::string& name, double value) { set(name, List<double>(value)); }
    std::optional<int> getInt(const std::string& name) const { return first<int>(name); }
    void setInt(const std::string& name, int value) { set(name, List<int>(value)); }
    std::optional<bool> getBool(const std::string& name) const { return first<bool>(name); }
    void setBool(const std::string& name, bool value) { set(name, List<bool>(value)); }

    List<double> getFloatArray(const std::string& name) const { return valueOf(name).to<List<double>>(); }
    void setFloatArray(const std::string& name, List<double> values) { set(name, values); }
    List<int> getIntArray(const std::string& name) const { return valueOf(name).to<List<int>>(); }
    void setIntArray(const std::string& name, List<int> values) { set(name, values); }
    List<bool> getBoolArray(const std::string& name) const { return valueOf(name).to<List<bool>>(); }
    void setBoolArray(const std::string& name, List<bool> values) { set(name, values); }

    Ref<BitmapData> getSampler2D(const std::string& name) const;
    void setSampler2D(const std::string& name, Ref<BitmapData> bitmap);

private:
    Value valueOf(const std::string& name) const;
    template<class T> std::optional<T> first(const std::string& name) const {
        const Value value = valueOf(name);
        return value.isNull() ? std::nullopt : std::optional<T>(value.at(0).to<T>());
    }
    void set(const std::string& name, const Value& value);
    // Returns the uniform of this name. If the shader doesn't declare it, logs a warning and returns null.
    Ref<ShaderParameter> declared(const std::string& name) const;
};
