#include "tjson/TJSON.h"

#include "core/Json.h"
#include "core/core.h"

const Class& TJSON::classTable() {
    static const Class& table =
        define<TJSON>("tjson.TJSON")
            .staticMethod(
                "parse", +[](const std::string& text) { return parseTolerantJson(text); });
    return table;
}
