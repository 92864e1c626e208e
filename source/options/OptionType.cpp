#include "options/OptionType.h"

template<> const Class& enumTable<OptionType>() {
    using enum OptionType;
    static const Class& table = defineEnum<OptionType>("options.OptionType", {{"BOOL", Bool},
                                                                              {"INT", Int},
                                                                              {"FLOAT", Float},
                                                                              {"PERCENT", Percent},
                                                                              {"STRING", String},
                                                                              {"KEYBIND", Keybind}});
    return table;
}
