#include "kelvolua/ShaderFunctions.h"

#include "backend/ClientPrefs.h"
#include "backend/Paths.h"
#include "flixel/FlxSprite.h"
#include "flixel/addons/display/FlxRuntimeShader.h"
#include "flixel/graphics/FlxGraphic.h"
#include "kelvolua/LuaFunctions.h"
#include "kelvolua/LuaUtils.h"
#include "kelvolua/TambloLua.h"
#include "openfl/display/BitmapData.h"

namespace {
using Shader = FlxRuntimeShader;
using Text = std::string;

bool initLuaShader(const Text& name) {
    return ClientPrefs::data->shaders && TambloLua::lastCalledScript->initLuaShader(name);
}

bool setSpriteShader(const Text& object, const Text& name) {
    if (!ClientPrefs::data->shaders) return false;
    TambloLua& script = *TambloLua::lastCalledScript;
    if (!script.runtimeShaders.has(name) && !script.initLuaShader(name)) {
        TambloLua::luaError("setSpriteShader: Shader " + name + " is missing!");
        return false;
    }
    const Ref<FlxSprite> sprite = LuaUtils::findSprite(object);
    if (!sprite) return false;
    const Value sources = script.runtimeShaders.get(name);
    const auto shader =
        make<Shader>(sources.at(0).to<std::optional<Text>>(), sources.at(1).to<std::optional<Text>>());
    shader->name = name;
    sprite->shader = shader;
    return true;
}

bool removeSpriteShader(const Text& object) {
    const Ref<FlxSprite> sprite = LuaUtils::findSprite(object);
    if (sprite) sprite->shader = nullptr;
    return bool(sprite);
}

Ref<Shader> shaderOf(const Text& object, const Text& function) {
    const Ref<Shader> shader = ShaderFunctions::getShader(object);
    if (!shader) TambloLua::luaError(function + ": Shader is not FlxRuntimeShader!");
    return shader;
}

// Adds the two functions that read and set uniforms of one type, such as getShaderFloat and setShaderFloat.
template<class Read, class Given>
void addUniform(const Text& kind, Read (Shader::*read)(const Text&) const,
                void (Shader::*write)(const Text&, Given)) {
    const Text get = "getShader" + kind, set = "setShader" + kind;
    LuaFunctions::add(get.c_str(), Function<Value(Text, Text)>([=](const Text& object, const Text& uniform) {
                          const Ref<Shader> shader = shaderOf(object, get);
                          return shader ? Value((*shader.*read)(uniform)) : Value();
                      }));
    LuaFunctions::add(set.c_str(), Function<bool(Text, Text, Given)>(
                                       [=](const Text& object, const Text& uniform, Given value) {
                                           const Ref<Shader> shader = shaderOf(object, set);
                                           if (shader) (*shader.*write)(uniform, value);
                                           return bool(shader);
                                       }));
}

bool setShaderSampler2D(const Text& object, const Text& uniform, const Text& image) {
    const Ref<Shader> shader = shaderOf(object, "setShaderSampler2D");
    if (!shader) return false;
    const Ref<FlxGraphic> graphic = Paths::image(image);
    if (!graphic || !graphic->bitmap()) return false;
    shader->setSampler2D(uniform, graphic->bitmap());
    return true;
}
}

const Class& ShaderFunctions::classTable() {
    static const Class& table =
        define<ShaderFunctions>("kelvolua.ShaderFunctions").staticMethod("getShader", &getShader);
    return table;
}

Ref<FlxRuntimeShader> ShaderFunctions::getShader(const std::string& object) {
    const Ref<FlxSprite> sprite = LuaUtils::findSprite(object);
    if (!sprite) TambloLua::luaError("Error on getting shader: Object " + object + " not found");
    return sprite ? sprite->shader.as<FlxRuntimeShader>() : nullptr;
}

void ShaderFunctions::addLuaFunctions() {
    LuaFunctions::add("initLuaShader", &initLuaShader);
    LuaFunctions::add("setSpriteShader", &setSpriteShader);
    LuaFunctions::add("removeSpriteShader", &removeSpriteShader);
    addUniform("Bool", &Shader::getBool, &Shader::setBool);
    addUniform("BoolArray", &Shader::getBoolArray, &Shader::setBoolArray);
    addUniform("Int", &Shader::getInt, &Shader::setInt);
    addUniform("IntArray", &Shader::getIntArray, &Shader::setIntArray);
    addUniform("Float", &Shader::getFloat, &Shader::setFloat);
    addUniform("FloatArray", &Shader::getFloatArray, &Shader::setFloatArray);
    LuaFunctions::add("setShaderSampler2D", &setShaderSampler2D);
}
