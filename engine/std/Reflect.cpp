#include "std/Reflect.h"

#include "core/core.h"

namespace {
// Finds a property whose stored value can be used without the getter and setter. Null when there is none.
const Class::Member* storedProperty(const Value& object, const std::string& name) {
    const Class::Member* member = Class::memberOf(object, name);
    return member && member->kind == Class::Member::Property && member->readStored ? member : nullptr;
}

List<std::string> fields(const Value& object) {
    List<std::string> names;
    if (object.isRecord())
        for (const Value& name : object.to<Record>().keys()) names.push(name.asText());
    if (object.isClass())
        for (const Class::Member& m : static_cast<const Class*>(object.held())->statics()) names.push(m.name);
    if (object.isObject())
        for (std::string& name : object.held()->getClass().fieldNames()) names.push(std::move(name));
    return names;
}

bool isObject(const Value& value) { return value.held() && !value.isFunction() && !value.isEnum(); }

Value callMethod(const Value&, const Value& function, const List<Value>& arguments) {
    return arguments ? function(arguments.data()->items) : function();
}
}

const Class& Reflect::classTable() {
    static const Class& table =
        define<Reflect>("Reflect")
            .staticMethod("field", &field)
            .staticMethod("setField", &setField)
            .staticMethod(
                "getProperty", +[](const Value& object, const std::string& name) { return object.get(name); })
            .staticMethod(
                "setProperty", +[](const Value& object, const std::string& name,
                                   const Value& value) { object.set(name, value); })
            .staticMethod("hasField", &hasField)
            .staticMethod("fields", &fields)
            .staticMethod(
                "deleteField",
                +[](const Record& record, const std::string& name) { return record && record.remove(name); })
            .staticMethod(
                "copy", +[](const Record& record) { return record ? record.copy() : record; })
            .staticMethod("callMethod", &callMethod)
            .passingErrors()
            .staticMethod(
                "isFunction", +[](const Value& value) { return value.isFunction(); })
            .staticMethod("isObject", &isObject)
            .staticMethod("compare", &compare)
            .staticMethod(
                "compareMethods", +[](const Value& a, const Value& b) { return a.isFunction() && a == b; });
    return table;
}

Value Reflect::field(const Value& object, const std::string& name) {
    const Class::Member* property = storedProperty(object, name);
    return property ? property->readStored(*property, object.object()) : object.get(name);
}

void Reflect::setField(const Value& object, const std::string& name, const Value& value) {
    const Class::Member* property = storedProperty(object, name);
    if (!property) return object.set(name, value);
    if (!property->writeStored) throw Error("Invalid field:" + name);
    property->writeStored(*property, object.object(), value);
}

bool Reflect::hasField(const Value& object, const std::string& name) {
    if (object.isRecord()) return object.to<Record>().has(name);
    const Class::Member* member = Class::memberOf(object, name);
    return member && member->kind != Class::Member::Method;
}

int Reflect::compare(const Value& a, const Value& b) {
    if (a == b) return 0;
    if (a.isText() && b.isText()) return a.asText() < b.asText() ? -1 : 1;
    return a.toFloat() < b.toFloat() ? -1 : 1;
}
