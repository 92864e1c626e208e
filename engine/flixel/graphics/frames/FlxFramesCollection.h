// The frames of one or more sheets, in the order of their files.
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
    // The first of that name, unless a later one was to win it.
    Ref<FlxFrame> getByName(const std::string& name) const;
    Ref<FlxFrame> getByIndex(int index) const { return frames[index]; }
    // Indexes of the frames whose names begin with the prefix, by the number that follows it.
    // All who ask get the same list.
    const List<int>& withPrefix(const std::string& prefix) const;
    void pushFrame(Ref<FlxFrame> frame, bool overwriteHash = false);
    // Appends all frames, each with its own graphic.
    FlxFramesCollection* addAtlas(Ref<FlxFramesCollection> other, bool overwriteHash = false);
    // A new frame from this rectangle of the sheet, cut to the sheet. A turned one lies there rotated by 90°
    // clockwise.
    Ref<FlxFrame> addFrame(std::string name, double x, double y, double width, double height,
                           bool isTurned = false);

private:
    std::unordered_map<std::string, Ref<FlxFrame>> byName_;
    mutable std::unordered_map<std::string, List<int>> byPrefix_; // as long as the frames are as many
    mutable std::size_t searched_ = 0;
};
