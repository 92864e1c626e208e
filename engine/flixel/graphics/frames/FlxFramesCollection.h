// The frames of one or more sheets, in the order of their files.
#pragma once

#include "flixel/graphics/frames/FlxFrame.h"

class FlxFramesCollection : public Object {
public:
    static const Class& classTable();
    void init(Ref<FlxGraphic> parent = nullptr) { this->parent = parent; }

    List<Ref<FlxFrame>> frames;
    Ref<FlxGraphic> parent;

    int numFrames() const { return int(frames.size()); }
    Ref<FlxFrame> getByName(const std::string& name) const;
    Ref<FlxFrame> getByIndex(int index) const { return frames[index]; }
    void pushFrame(Ref<FlxFrame> frame, bool overwriteHash = false);
    // A frame of this size that stands at (x, y) on the sheet; cut to the sheet.
    Ref<FlxFrame> addFrame(std::string name, double x, double y, double width, double height);

private:
    std::unordered_map<std::string, Ref<FlxFrame>> byName_;
};
