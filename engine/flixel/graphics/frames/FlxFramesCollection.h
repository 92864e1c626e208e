// The frames of one or more sprite sheets, in the order in which they were added.
#pragma once

#include "flixel/graphics/frames/FlxFrame.h"

class FlxFramesCollection : public Object {
public:
    static const Class& classTable();
    void init(Ref<FlxGraphic> parent = nullptr) { this->parent = parent; }

    List<Ref<FlxFrame>> frames;
    const List<Ref<FlxFrame>>& get_frames() const { return frames; }
    void set_frames(const List<Ref<FlxFrame>>& list);
    Ref<FlxGraphic> parent;

    int numFrames() const { return int(frames.size()); }
    // The first frame with this name, unless a later one was added with `overwriteHash`.
    Ref<FlxFrame> getByName(const std::string& name) const;
    Ref<FlxFrame> getByIndex(int index) const { return frames[index]; }
    // The indexes of all frames whose names start with the prefix, sorted by the number that follows it.
    // Several animations share this list, so don't change it.
    const List<int>& withPrefix(const std::string& prefix) const;
    void pushFrame(Ref<FlxFrame> frame, bool overwriteHash = false);
    // Appends all frames of another collection. They keep their own graphics.
    FlxFramesCollection* addAtlas(Ref<FlxFramesCollection> other, bool overwriteHash = false);
    // Adds a frame for this rectangle of the sheet. Parts outside the sheet are cut off. `isRotated` means
    // that the frame lies on the sheet rotated by 90° clockwise.
    Ref<FlxFrame> addFrame(std::string name, double x, double y, double width, double height,
                           bool isRotated = false);

private:
    std::unordered_map<std::string, Ref<FlxFrame>> byName_;
    // The cached results of withPrefix(), and the number of frames at that time. The cache is cleared when
    // this number changes.
    mutable std::unordered_map<std::string, List<int>> byPrefix_;
    mutable std::size_t searched_ = 0;
};
