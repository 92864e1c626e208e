/*
 * Registers a destroy() that finds the object's method by name at run time, whereas the template
 * in the header needs the type when compiling.
 */
#include "flixel/util/FlxDestroyUtil.h"

const Class& FlxDestroyUtil::classTable() {
    static const Class& table = define<FlxDestroyUtil>("flixel.util.FlxDestroyUtil")
                                    .staticMethod(
                                        "destroy", +[](const Value& object) {
                                            if (!object.isNull()) object.call("destroy");
                                            return Value();
                                        });
    return table;
}
