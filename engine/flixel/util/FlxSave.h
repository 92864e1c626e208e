// A slot of saved values. All that are bound to one name and path share one record, also before it is
// written. Another game may use the same slot at the same time: each writes what it has changed.
#pragma once

#include "core/core.h"

#include <memory>

struct SaveSlot;

class FlxSave : public Object {
public:
    static const Class& classTable();
    void init() {}

    bool bind(const std::string& name, const std::string& path = "");
    bool isBound() const { return bool(slot_); }
    const std::string& name() const { return name_; }
    const std::string& path() const { return path_; }

    Record data{nullptr}; // none while unbound

    // Writes the slot; false when that fails. The first call in a frame writes at once, what further ones add
    // is written together at the frame's end.
    bool flush();
    // Set while a song runs, whose frames have no time for the disk: slots are then written after it.
    static inline bool isDelayed = false;
    // The slot as another game has written it meanwhile; none when it is as this one knows it.
    Record others() const;
    bool erase();
    bool close();
    void destroy() { close(); }

    // A text made fit for a file name.
    static std::string validate(const std::string& text);

    // Where slots are kept. Those of the old folder are written and forgotten.
    static void setFolder(const std::string& folder);
    // The frame calls this once, at its end.
    static void finishFrame();
    // Happens by itself when the program ends.
    static void flushAll();

private:
    std::shared_ptr<SaveSlot> slot_;
    std::string name_, path_;
};
