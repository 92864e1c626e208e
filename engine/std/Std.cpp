#include "std/Std.h"

#include "core/Numbers.h"
#include "core/core.h"
#include "flixel/math/FlxRandom.h"

namespace {
bool isOfType(const Value& value, const Value& type) {
    return type.isClass() && static_cast<const Class*>(type.held())->includes(value);
}
}

const Class& Std::classTable() {
    static const Class& table =
        define<Std>("Std")
            .staticMethod(
                "int", +[](const Value& value) { return value.toInt(); })
            .staticMethod(
                "string", +[](const Value& value) { return value.toText(); })
            .staticMethod(
                "parseInt", +[](const std::string& text) { return parseInt(text); })
            .staticMethod(
                "parseFloat", +[](const std::string& text) { return parseFloat(text); })
            .staticMethod(
                "random", +[](int limit) { return limit > 1 ? FlxRandom::shared()->Int(0, limit - 1) : 0; })
            .staticMethod("isOfType", &isOfType)
            .staticMethod("is", &isOfType);
    return table;
}
