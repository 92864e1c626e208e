/*
 * Gives scripts `parse` and `stringify`. Parsing goes straight to parseJson(), while writing makes
 * a new JsonPrinter for each call, so no nesting state is carried from one call to the next.
 */
#include "haxe/Json.h"

#include "core/Json.h"
#include "core/core.h"
#include "haxe/format/JsonPrinter.h"

namespace {
std::string stringify(const Value& value, const Function<Value(Value, Value)>& replacer,
                      const std::string& space) {
    const auto printer = make<JsonPrinter>(replacer, space);
    // The replacer is applied to the outermost value as well, before any of its members.
    printer->write("", value);
    return std::move(printer->buf);
}
}

const Class& Json::classTable() {
    static const Class& table = define<Json>("haxe.Json")
                                    .staticMethod(
                                        "parse", +[](const std::string& text) { return parseJson(text); })
                                    .staticMethod("stringify", &stringify);
    return table;
}
