#include "std/Type.h"

#include "core/core.h"

namespace {
const Class& classOf(const Value& value) {
    if (!value.isClass()) throwNullReference();
    return static_cast<const Class&>(*value.held());
}

const EnumValue& enumOf(const Value& value) {
    if (!value.isEnum()) throwNullReference();
    return static_cast<const EnumValue&>(*value.held());
}

Value getClass(const Value& value) {
    const bool hasClass = value.isText() || value.isList() || value.isMap() || value.isObject();
    return hasClass ? Value(&value.held()->getClass()) : Value();
}

const Class& valueTypes() {
    static const Class& table = []() -> const Class& {
        EnumBuilder builder("ValueType");
        int index = 0;
        for (const char* name : {"TNull", "TInt", "TFloat", "TBool", "TObject", "TFunction"})
            builder.add(name, index++);
        builder.add("TClass", index++, 1);
        builder.add("TEnum", index++, 1);
        builder.add("TUnknown", index);
        return builder.table;
    }();
    return table;
}

Value typeOf(const Value& value) {
    const auto type = [](const char* name, std::vector<Value> arguments = {}) {
        return valueTypes().enumValue(name, arguments);
    };
    switch (value.kind()) {
    case Value::Kind::Null: return type("TNull");
    case Value::Kind::Int: return type("TInt");
    case Value::Kind::Float: return type("TFloat");
    case Value::Kind::Bool: return type("TBool");
    case Value::Kind::Function: return type("TFunction");
    case Value::Kind::Record:
    case Value::Kind::Class: return type("TObject");
    case Value::Kind::Enum: return type("TEnum", {Value(&static_cast<const EnumValue*>(value.held())->type)});
    default: return type("TClass", {getClass(value)});
    }
}

Value getSuperClass(const Value& type) {
    const Class* base = classOf(type).base();
    return base == &Object::classTable() ? nullptr : base;
}

List<std::string> getClassFields(const Value& type) {
    List<std::string> names;
    // Leave out read-only properties.
    for (const Class::Member& m : classOf(type).statics())
        if (m.kind != Class::Member::Property || m.write) names.push(m.name);
    return names;
}

Value resolveEnum(const std::string& name) {
    const Class* type = Class::resolve(name);
    return type && type->isEnum() ? type : nullptr;
}

Value createInstance(const Value& type, const List<Value>& arguments) {
    return classOf(type).create(arguments ? std::span<const Value>(arguments.data()->items)
                                          : std::span<const Value>());
}

Value createEnum(const Value& type, const std::string& name, const List<Value>& arguments) {
    return classOf(type).enumValue(name, arguments ? std::span<const Value>(arguments.data()->items)
                                                   : std::span<const Value>());
}
}

const Class& Type::classTable() {
    valueTypes();
    static const Class& table =
        define<Type>("Type")
            .staticMethod(
                "resolveClass", +[](const std::string& name) { return Value(Class::resolve(name)); })
            .staticMethod("typeof", &typeOf)
            .staticMethod("getClass", &getClass)
            .staticMethod(
                "getClassName", +[](const Value& type) { return classOf(type).name(); })
            .staticMethod("getSuperClass", &getSuperClass)
            .staticMethod(
                "getInstanceFields",
                +[](const Value& type) { return List<std::string>(classOf(type).fieldNames(true)); })
            .staticMethod("getClassFields", &getClassFields)
            .staticMethod("createInstance", &createInstance)
            .staticMethod(
                "createEmptyInstance", +[](const Value& type) { return classOf(type).createEmpty(); })
            .staticMethod("resolveEnum", &resolveEnum)
            .staticMethod(
                "enumIndex", +[](const Value& value) { return enumOf(value).index; })
            .staticMethod(
                "enumConstructor", +[](const Value& value) { return enumOf(value).name; })
            .staticMethod(
                "enumParameters", +[](const Value& value) { return List<Value>(enumOf(value).arguments); })
            .staticMethod(
                "enumEq", +[](const Value& a, const Value& b) { return a == b; })
            .staticMethod("createEnum", &createEnum);
    return table;
}
