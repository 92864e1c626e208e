/*
 * Lists the fields of a call's result under their names, in a table that is built on first use.
 */
#include "hscript/IrisCall.h"

const Class& IrisCall::classTable() {
    static const Class& table = define<IrisCall, Object>("hscript.IrisCall")
                                    .field("funName", &IrisCall::funName)
                                    .field("signature", &IrisCall::signature)
                                    .field("returnValue", &IrisCall::returnValue);
    return table;
}
