/*
 * Reads and writes shader uniforms by name. Numbers and booleans are kept in a parameter's `value`
 * as lists, even single ones, and bitmaps in its `input`. Setters look the uniform up through
 * declared(), which warns about unknown names, while getters ask parameter() directly and stay
 * silent.
 */
#include "flixel/addons/display/FlxRuntimeShader.h"

#include "core/Log.h"
#include "openfl/display/BitmapData.h"

#include <set>

const Class& FlxRuntimeShader::classTable() {
    using Me = FlxRuntimeShader;
    // Both constructor arguments default to null, so a script may leave out either source.
    static const Class& table =
        define<Me, FlxGraphicsShader>("flixel.addons.display.FlxRuntimeShader")
            .constructor<std::optional<std::string>, std::optional<std::string>>({nullptr, nullptr})
            .method("getFloat", &Me::getFloat)
            .method("setFloat", &Me::setFloat)
            .method("getFloatArray", &Me::getFloatArray)
            .method("setFloatArray", &Me::setFloatArray)
            .method("getInt", &Me::getInt)
            .method("setInt", &Me::setInt)
            .method("getIntArray", &Me::getIntArray)
            .method("setIntArray", &Me::setIntArray)
            .method("getBool", &Me::getBool)
            .method("setBool", &Me::setBool)
            .method("getBoolArray", &Me::getBoolArray)
            .method("setBoolArray", &Me::setBoolArray)
            .method("getSampler2D", &Me::getSampler2D)
            .method("setSampler2D", &Me::setSampler2D);
    return table;
}

Value FlxRuntimeShader::valueOf(const std::string& name) const {
    const Ref<ShaderParameter> uniform = parameter(name);
    // The null Value for an unknown uniform is what first() turns into an empty optional.
    return uniform ? uniform->value : Value();
}

Ref<ShaderParameter> FlxRuntimeShader::declared(const std::string& name) const {
    const Ref<ShaderParameter> uniform = parameter(name);
    // The set is shared by all shaders, so a name is reported once per run of the program, even if
    // several shaders lack it.
    static std::set<std::string> warned;
    if (!uniform && warned.insert(name).second) traceWarning("The shader has no uniform \"" + name + "\"");
    return uniform;
}

void FlxRuntimeShader::set(const std::string& name, const Value& value) {
    if (const Ref<ShaderParameter> uniform = declared(name)) uniform->value = value;
}

Ref<BitmapData> FlxRuntimeShader::getSampler2D(const std::string& name) const {
    const Ref<ShaderParameter> uniform = parameter(name);
    return uniform ? uniform->input : nullptr;
}

void FlxRuntimeShader::setSampler2D(const std::string& name, Ref<BitmapData> bitmap) {
    // The bitmap goes into `input`, so valueOf() doesn't see it.
    if (const Ref<ShaderParameter> uniform = declared(name)) uniform->input = bitmap;
}
