#include "display/BlendMode.h"

template<> const Class& enumTable<BlendMode>() {
    using enum BlendMode;
    static const Class& table = defineEnum<BlendMode>("openfl.display.BlendMode", {{"NORMAL", Normal},
                                                                                   {"ADD", Add},
                                                                                   {"ALPHA", Alpha},
                                                                                   {"DARKEN", Darken},
                                                                                   {"DIFFERENCE", Difference},
                                                                                   {"ERASE", Erase},
                                                                                   {"HARDLIGHT", HardLight},
                                                                                   {"INVERT", Invert},
                                                                                   {"LAYER", Layer},
                                                                                   {"LIGHTEN", Lighten},
                                                                                   {"MULTIPLY", Multiply},
                                                                                   {"OVERLAY", Overlay},
                                                                                   {"SCREEN", Screen},
                                                                                   {"SHADER", Shader},
                                                                                   {"SUBTRACT", Subtract}});
    return table;
}
