#include "flixel/graphics/tile/FlxGraphicsShader.h"

const Class& FlxGraphicsShader::classTable() {
    static const Class& table =
        define<FlxGraphicsShader, FlxShader>("flixel.graphics.tile.FlxGraphicsShader")
            .constructor<std::optional<std::string>, std::optional<std::string>>({nullptr, nullptr});
    return table;
}
