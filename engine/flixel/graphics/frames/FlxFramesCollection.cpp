#include "flixel/graphics/frames/FlxFramesCollection.h"

#include "core/Numbers.h"

#include <algorithm>
#include <cmath>

const Class& FlxFramesCollection::classTable() {
    static const Class& table =
        define<FlxFramesCollection, Object>("flixel.graphics.frames.FlxFramesCollection")
            .constructor<Ref<FlxGraphic>>({nullptr})
            .property("frames", &FlxFramesCollection::get_frames, &FlxFramesCollection::set_frames)
            .field("parent", &FlxFramesCollection::parent)
            .property("numFrames", &FlxFramesCollection::numFrames)
            .method("getByName", &FlxFramesCollection::getByName)
            .method("getByIndex", &FlxFramesCollection::getByIndex)
            .method("pushFrame", &FlxFramesCollection::pushFrame, {false})
            .method("addAtlas", &FlxFramesCollection::addAtlas, {false});
    return table;
}

void FlxFramesCollection::set_frames(const List<Ref<FlxFrame>>& list) {
    if (!list) throw Error("The frames of a collection can't be null");
    frames = list;
}

Ref<FlxFrame> FlxFramesCollection::getByName(const std::string& name) const {
    auto found = byName_.find(name);
    return found == byName_.end() ? nullptr : found->second;
}

const List<int>& FlxFramesCollection::withPrefix(const std::string& prefix) const {
    if (searched_ != frames.size()) byPrefix_.clear();
    searched_ = frames.size();
    const auto [place, isNew] = byPrefix_.try_emplace(prefix);
    if (!isNew) return place->second;
    std::vector<std::pair<int, int>> found; // number in the name, index
    for (int i = 0; const Ref<FlxFrame>& frame : frames) {
        if (frame && frame->name.starts_with(prefix))
            found.emplace_back(parseInt(std::string_view(frame->name).substr(prefix.size())).value_or(0), i);
        ++i;
    }
    std::ranges::stable_sort(found, {}, &std::pair<int, int>::first);
    for (const auto& [number, index] : found) place->second.push(index);
    return place->second;
}

void FlxFramesCollection::pushFrame(Ref<FlxFrame> frame, bool overwriteHash) {
    if (!frame) return;
    frames.push(frame);
    if (frame->name.empty()) return;
    if (overwriteHash)
        byName_.insert_or_assign(frame->name, frame);
    else
        byName_.try_emplace(frame->name, frame);
}

FlxFramesCollection* FlxFramesCollection::addAtlas(Ref<FlxFramesCollection> other, bool overwriteHash) {
    if (other)
        for (const Ref<FlxFrame>& frame : other->frames.copy()) pushFrame(frame, overwriteHash);
    return this;
}

Ref<FlxFrame> FlxFramesCollection::addFrame(std::string name, double x, double y, double width, double height,
                                            bool isRotated) {
    for (double* number : {&x, &y, &width, &height})
        if (!std::isfinite(*number)) *number = 0;
    auto frame = make<FlxFrame>();
    frame->name = std::move(name);
    frame->parent = parent;
    const double sheetWidth = parent ? parent->width() : 0, sheetHeight = parent ? parent->height() : 0;
    frame->x = std::clamp(x, 0.0, sheetWidth);
    frame->y = std::clamp(y, 0.0, sheetHeight);
    frame->width = std::clamp(x + width, frame->x, sheetWidth) - frame->x;
    frame->height = std::clamp(y + height, frame->y, sheetHeight) - frame->y;
    if (isRotated) {
        frame->angle = -90;
        frame->sourceWidth = height;
        frame->sourceHeight = width;
        frame->offsetX = frame->y - y;
        frame->offsetY = x + width - (frame->x + frame->width);
    } else {
        frame->sourceWidth = width;
        frame->sourceHeight = height;
        frame->offsetX = frame->x - x;
        frame->offsetY = frame->y - y;
    }
    pushFrame(frame);
    return frame;
}
