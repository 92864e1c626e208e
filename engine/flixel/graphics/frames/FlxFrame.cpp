#include "flixel/graphics/frames/FlxFrame.h"

const Class& FlxFrame::classTable() {
    static const Class& table = define<FlxFrame, Object>("flixel.graphics.frames.FlxFrame")
                                    .readOnly("name", &FlxFrame::name)
                                    .readOnly("parent", &FlxFrame::parent)
                                    .property("frame", &FlxFrame::frame)
                                    .property("sourceSize", &FlxFrame::sourceSize)
                                    .property("offset", &FlxFrame::offset)
                                    .readOnly("angle", &FlxFrame::angle)
                                    .readOnly("flipX", &FlxFrame::flipX)
                                    .readOnly("flipY", &FlxFrame::flipY)
                                    .readOnly("duration", &FlxFrame::duration);
    return table;
}
