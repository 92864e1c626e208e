/*
 * Makes marker pairs available to scripts.
 */
#include "flixel/text/FlxTextFormatMarkerPair.h"

const Class& FlxTextFormatMarkerPair::classTable() {
    // The constructor has no default values here, so a script gives both format and marker, in
    // this order.
    static const Class& table = define<FlxTextFormatMarkerPair, Object>("flixel.text.FlxTextFormatMarkerPair")
                                    .constructor<Ref<FlxTextFormat>, std::string>()
                                    .field("format", &FlxTextFormatMarkerPair::format)
                                    .field("marker", &FlxTextFormatMarkerPair::marker);
    return table;
}
