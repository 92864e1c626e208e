#include "kelvolua/CustomInterp.h"

const Class& CustomInterp::classTable() {
    static const Class& table = define<CustomInterp, Interp>("kelvolua.CustomInterp")
                                    .constructor<>()
                                    .field("parentInstance", &CustomInterp::parentInstance);
    return table;
}

Value CustomInterp::resolve(const std::string& name) {
    if (const Value* known = find(name)) return *known;
    return parentInstance.isNull() ? Interp::resolve(name) : parentInstance.get(name);
}

// Releases the screen. Otherwise, a function of the script that is still in use somewhere would keep this
// interpreter in memory, and the screen with it.
void CustomInterp::end() {
    Interp::end();
    parentInstance = {};
}
