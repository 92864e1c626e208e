/*
 * Wraps a thrown value so that a script can treat it like an exception. The text is made once,
 * when the object is created, and toString() and details() use that copy.
 */
#include "haxe/ValueException.h"

const Class& ValueException::classTable() {
    using Me = ValueException;
    static const Class& table = define<Me, Object>("haxe.ValueException")
                                    .constructor<Value>()
                                    .field("message", &Me::message)
                                    .field("value", &Me::value)
                                    .property("stack", &Me::stack)
                                    .method("toString", &Me::toString)
                                    .method("details", &Me::details);
    return table;
}

void ValueException::init(const Value& thrown) {
    // Kept beside the text because the text alone couldn't restore the value.
    value = thrown;
    message = thrown.toText();
}
