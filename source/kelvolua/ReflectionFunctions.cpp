#include "kelvolua/ReflectionFunctions.h"

#include "backend/CoolUtil.h"
#include "backend/MusicBeatState.h"
#include "flixel/FlxSprite.h"
#include "flixel/group/FlxSpriteGroup.h"
#include "kelvolua/LuaFunctions.h"
#include "kelvolua/LuaUtils.h"
#include "kelvolua/PropertyPath.h"
#include "kelvolua/TambloLua.h"
#include "states/PlayState.h"

namespace {
using Values = List<Value>;
using Name = std::optional<std::string>;

Value resolveInstance(const Value& value, bool allowInstances) {
    return allowInstances ? ReflectionFunctions::parseSingleInstance(value) : value;
}

// ---- Members of objects and classes

Value getProperty(const std::string& name, bool allowMaps) {
    const auto path = PropertyPath::of(name);
    return path->readLast(path->isSingle() ? LuaUtils::screenWith(name) : path->holder(allowMaps), allowMaps);
}

Value setProperty(const std::string& name, const Value& value, bool allowMaps, bool allowInstances) {
    const auto path = PropertyPath::of(name);
    const Value holder = path->isSingle() ? LuaUtils::screenWith(name) : path->holder(allowMaps);
    if (holder.isNull())
        TambloLua::luaError("setProperty: Object " + name.substr(0, name.rfind('.')) + " doesn't exist!");
    else
        path->writeLast(holder, resolveInstance(value, allowInstances), allowMaps);
    return value;
}

const Class* classNamed(const std::string& name, const std::string& function) {
    const Class* const type = Class::resolve(name);
    if (!type) TambloLua::luaError(function + ": Class " + name + " not found");
    return type;
}

Value getPropertyFromClass(const std::string& type, const std::string& path, bool allowMaps) {
    const Class* const table = classNamed(type, "getPropertyFromClass");
    return table ? PropertyPath::of(path)->readFrom(table, allowMaps) : Value();
}

Value setPropertyFromClass(const std::string& type, const std::string& path, const Value& value,
                           bool allowMaps, bool allowInstances) {
    const Class* const table = classNamed(type, "setPropertyFromClass");
    if (!table) return {};
    PropertyPath::of(path)->writeFrom(table, resolveInstance(value, allowInstances), allowMaps);
    return value;
}

// ---- Members of groups and lists

Value findGroup(const std::string& name, bool allowMaps, const char* function) {
    const auto path = PropertyPath::of(name);
    const Value group = path->isSingle() ? LuaUtils::screenWith(name).get(name) : path->find(allowMaps);
    if (group.isNull()) TambloLua::luaError(function + (": Group/Array " + name) + " doesn't exist!");
    return group;
}

// Null if the group has no element with this index, which is reported to the script's author.
Value elementOf(const Value& group, const std::string& name, int index, const char* function) {
    const Value element = (group.isList() ? group : group.get("members")).at(index);
    if (element.isNull())
        TambloLua::luaError(function + (": Object #" + std::to_string(index)) + " from group: " + name +
                            " doesn't exist!");
    return element;
}

Value getPropertyFromGroup(const std::string& name, int index, const Value& member, bool allowMaps) {
    const Value group = findGroup(name, allowMaps, "getPropertyFromGroup");
    if (group.isNull()) return {};
    const Value element = elementOf(group, name, index, "getPropertyFromGroup");
    if (element.isNull()) return {};
    if (group.isList() && member.isInt()) return element.at(member);
    return LuaUtils::getGroupStuff(element, member.toText(), allowMaps);
}

Value setPropertyFromGroup(const std::string& name, int index, const Value& member, const Value& value,
                           bool allowMaps, bool allowInstances) {
    const Value group = findGroup(name, allowMaps, "setPropertyFromGroup");
    if (group.isNull()) return value;
    const Value element = elementOf(group, name, index, "setPropertyFromGroup");
    if (element.isNull()) return value;
    const Value written = resolveInstance(value, allowInstances);
    if (group.isList() && member.isInt())
        PropertyPath::writeElement(element, name + "[" + std::to_string(index) + "]", member, written);
    else
        LuaUtils::setGroupStuff(element, member.toText(), written, allowMaps);
    return value;
}

struct Membership {
    Value group, object;
};

std::optional<Membership> findMembership(const std::string& name, const Name& tag,
                                         const std::string& function) {
    const auto fail = [&function](const std::string& what) {
        TambloLua::luaError(function + ": " + what + " is not valid!");
        return std::nullopt;
    };
    const Ref<FlxSprite> object = tag ? LuaUtils::getObjectDirectly(*tag).to<Ref<FlxSprite>>() : nullptr;
    if (tag && !object) return fail("Object " + *tag);
    const Value group = LuaUtils::screenWith(name).get(name);
    if (group.isNull()) return fail("Group/Array " + name);
    return Membership{group, object};
}

void addToGroup(const std::string& name, const std::string& tag, int position) {
    const auto found = findMembership(name, tag, "addToGroup");
    if (!found) return;
    const auto& [group, object] = *found;
    if (position >= 0)
        group.call("insert", std::vector<Value>{position, object});
    else
        group.call(group.isList() ? "push" : "add", std::vector<Value>{object});
}

void removeFromGroup(const std::string& name, int position, const Name& tag, bool destroy) {
    const auto found = findMembership(name, tag, "removeFromGroup");
    if (!found) return;
    const auto& [group, tagged] = *found;
    if (group.isList() && !tag) {
        auto& list = static_cast<ListBase&>(*group.object());
        if (position >= 0 && std::size_t(position) < list.length()) list.removeAt(position);
        return;
    }
    const Value object = tag ? tagged : group.get("members").at(position);
    group.call("remove", group.isList() ? std::vector<Value>{object} : std::vector<Value>{object, true});
    if (destroy) object.call("destroy");
}

// ---- Calls

Value callMethod(const std::string& path, const Values& arguments) {
    const std::size_t dot = path.find('.');
    const Value tagged = MusicBeatState::getVariables().get(CoolUtil::trim(path.substr(0, dot)));
    const Values values = ReflectionFunctions::parseInstances(arguments);
    if (tagged.isNull()) return ReflectionFunctions::callMethodFromObject(PlayState::instance, path, values);
    const std::string rest = dot == path.npos ? "" : CoolUtil::trim(path.substr(dot + 1));
    if (!rest.empty()) return ReflectionFunctions::callMethodFromObject(tagged, rest, values);
    return tagged(std::vector<Value>(values.begin(), values.end()));
}

Value callMethodFromClass(const std::string& type, const std::string& path, const Values& arguments) {
    const Values values = ReflectionFunctions::parseInstances(arguments);
    return ReflectionFunctions::callMethodFromObject(Class::resolve(type), path, values);
}

// ---- Objects

bool createInstance(const std::string& tag, const std::string& type, const Values& arguments) {
    const auto fail = [](const std::string& text) {
        TambloLua::luaError("createInstance: " + text);
        return false;
    };
    std::string name = CoolUtil::trim(tag);
    std::erase(name, '.');
    const Map variables = MusicBeatState::getVariables();
    if (!variables.get(name).isNull())
        return fail("Variable " + name + " is already being used and cannot be replaced!");
    const Class* const table = Class::resolve(type);
    if (!table) return fail("Class " + type + " not found");
    const Values values = ReflectionFunctions::parseInstances(arguments);
    const Value made = table->create(std::vector<Value>(values.begin(), values.end()));
    if (made.isNull()) return fail("Failed to create " + name + ", arguments are possibly wrong.");
    variables.set(name, made);
    return true;
}

void addInstance(const std::string& name, bool inFront) {
    const Value object = MusicBeatState::getVariables().get(name);
    if (object.isNull())
        return TambloLua::luaError("addInstance: Can't add what doesn't exist~ (" + name + ")");
    LuaUtils::addToScreen(object.to<Ref<FlxBasic>>(), inFront);
}

std::string instanceArg(const std::string& path, const Name& type) {
    return ReflectionFunctions::instanceStr + "::" + path + (type ? "::" + *type : "");
}

// The value at a path. The path may have spaces around its names.
Value follow(Value object, std::string_view path) {
    for (std::size_t end = 0; end != path.npos;) {
        end = path.find('.');
        object = LuaUtils::getVarInArray(object, CoolUtil::trim(path.substr(0, end)));
        if (end != path.npos) path.remove_prefix(end + 1);
    }
    return object;
}
}

std::string ReflectionFunctions::instanceStr = "##KELVOLUA_STRINGTOOBJ";

const Class& ReflectionFunctions::classTable() {
    static const Class& table = define<ReflectionFunctions>("kelvolua.ReflectionFunctions")
                                    .statics("instanceStr", &instanceStr)
                                    .staticMethod("parseInstances", &parseInstances)
                                    .staticMethod("parseSingleInstance", &parseSingleInstance)
                                    .staticMethod("callMethodFromObject", &callMethodFromObject);
    return table;
}

Value ReflectionFunctions::parseSingleInstance(const Value& value) {
    if (!value.isText() || !value.asText().starts_with(instanceStr + "::")) return value;
    std::string path = value.asText().substr(instanceStr.size() + 2);
    const std::size_t end = path.rfind("::");
    if (end == path.npos) return follow(PlayState::instance, path);
    return follow(Class::resolve(path.substr(end + 2)), path.substr(0, end));
}

List<Value> ReflectionFunctions::parseInstances(const List<Value>& values) {
    if (!values) return {};
    for (std::size_t i = 0; i < values.size(); ++i) values.set(i, parseSingleInstance(values[i]));
    return values;
}

Value ReflectionFunctions::callMethodFromObject(const Value& object, const std::string& path,
                                                const List<Value>& arguments) {
    const Value function = follow(object, path);
    if (function.isNull()) return {};
    return function(std::vector<Value>(arguments.begin(), arguments.end()));
}

void ReflectionFunctions::addLuaFunctions() {
    LuaFunctions::add("getProperty", &getProperty);
    LuaFunctions::add("setProperty", &setProperty);
    LuaFunctions::add("getPropertyFromClass", &getPropertyFromClass);
    LuaFunctions::add("setPropertyFromClass", &setPropertyFromClass);
    LuaFunctions::add("getPropertyFromGroup", &getPropertyFromGroup);
    LuaFunctions::add("setPropertyFromGroup", &setPropertyFromGroup);
    LuaFunctions::add("addToGroup", &addToGroup, {-1});
    LuaFunctions::add("removeFromGroup", &removeFromGroup, {-1, nullptr, true});
    LuaFunctions::add("callMethod", &callMethod);
    LuaFunctions::add("callMethodFromClass", &callMethodFromClass);
    LuaFunctions::add("createInstance", &createInstance);
    LuaFunctions::add("addInstance", &addInstance);
    LuaFunctions::add("instanceArg", &instanceArg);
}
