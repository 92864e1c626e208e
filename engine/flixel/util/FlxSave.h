// Data that is saved to a file, called a slot. All FlxSave objects with the same name and path share the same
// data, even before it is written. If two games run at the same time, each writes only what it has changed.
#pragma once

#include "core/core.h"

#include <memory>

struct SaveSlot;

class FlxSave : public Object {
public:
    static const Class& classTable();
    void init() {}

    // Opens the slot `name` in the subfolder `path` of the folder for slots. Returns false if `name` is empty
    // or can't be a file name.
    bool bind(const std::string& name, const std::string& path = "");
    bool isBound() const { return bool(slot_); }
    const std::string& name() const { return name_; }
    const std::string& path() const { return path_; }

    Record data{nullptr}; // null until bind() is called

    // Writes the slot. Returns false if that fails. Only the first call in a frame writes immediately:
    // further changes are written together when the frame ends.
    bool flush();
    // True while a song runs: writing to the disk could delay a frame. Slots are then written after the song.
    static inline bool isDelayed = false;
    // The data in the slot's file, if another running game has changed it. Null if the file is unchanged.
    Record changedByOthers() const;
    bool erase();
    bool close();
    void destroy() { close(); }

    // Replaces characters that don't fit in a file name.
    static std::string validate(const std::string& text);

    // Sets the folder for all slots. First writes the slots of the old folder and forgets them.
    static void setFolder(const std::string& folder);
    // Called once at the end of each frame.
    static void endFrame();
    // Writes all slots. Called automatically when the program ends.
    static void flushAll();

private:
    std::shared_ptr<SaveSlot> slot_;
    std::string name_, path_;
};
