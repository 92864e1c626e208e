// A marker, such as "*", and the format of the text between two of them.
#pragma once

#include "flixel/text/FlxTextFormat.h"

class FlxTextFormatMarkerPair final : public Object {
public:
    static const Class& classTable();
    void init(Ref<FlxTextFormat> format, std::string marker) {
        this->format = format;
        this->marker = marker;
    }

    Ref<FlxTextFormat> format;
    std::string marker;
};
