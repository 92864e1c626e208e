#include "flixel/util/FlxSave.h"

#include "core/Files.h"
#include "core/Log.h"
#include "core/Unicode.h"
#include "flixel/util/SaveText.h"

#include <cstdlib>
#include <map>
#include <memory>

struct SaveSlot {
    std::string file;
    Record data;
    // This game's data as text, as it was when the file was last read or written. The file may also contain
    // changes of other games: see withOthers(). Empty if there is no file.
    std::string written;
    // True if the file can't be read, or if it is damaged and can't be renamed. write() then doesn't
    // overwrite it, so that its data isn't lost.
    bool isBlocked = false;
    // flush() writes a slot at most once during a frame. Later changes wait until the frame ends, or longer
    // while FlxSave::isDelayed is true.
    enum { Free, Written, Waiting } writeState = Free;
    bool lastAnswer = true;

    void load();
    Record parse(const std::string& text) const;
    Record changedByOthers() const;
    std::string withOthers(const std::string& text) const;
    bool write();
};

namespace {
struct Slots {
    std::string folder;
    std::map<std::string, std::shared_ptr<SaveSlot>> byFile;
};
// Never destroyed, because the slots are written when the program ends, after other static objects are gone.
Slots& slots() {
    static Slots& slots = *new Slots;
    return slots;
}

std::string defaultFolder() {
    if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data) return data;
    const char* home = std::getenv("HOME");
    return home && *home ? std::string(home) + "/.local/share" : ".";
}

std::string withoutWaysUp(std::string path) {
    for (std::size_t at; (at = path.find("..")) != path.npos;) path.erase(at, 2);
    return path;
}
}

const Class& FlxSave::classTable() {
    static const Class& table = define<FlxSave, Object>("flixel.util.FlxSave")
                                    .constructor<>()
                                    .readOnly("data", &FlxSave::data)
                                    .property("isBound", &FlxSave::isBound)
                                    .property("name", &FlxSave::name)
                                    .property("path", &FlxSave::path)
                                    .method("bind", &FlxSave::bind)
                                    .method("flush", &FlxSave::flush)
                                    .method("erase", &FlxSave::erase)
                                    .method("close", &FlxSave::close)
                                    .method("destroy", &FlxSave::destroy)
                                    .staticMethod("validate", &FlxSave::validate);
    return table;
}

void SaveSlot::load() {
    isBlocked = false;
    if (!Files::exists(file)) return;
    try {
        Files::removeLeftovers(file);
        const std::string text = Files::read(file);
        const Record read = parse(text);
        if (!read) return;
        // Fill the existing record instead of replacing it, because FlxSave objects that are already bound
        // hold it.
        read.forEach([&](const std::string& name, const Value& value) { data.set(name, value); });
        written = text;
    } catch (const Error& error) {
        traceError(error.message());
        isBlocked = true;
    }
}

// Returns null if the text is damaged. The file is then kept under another name.
Record SaveSlot::parse(const std::string& text) const {
    try {
        return parseSaveText(text);
    } catch (const Error& error) {
        traceError("The save slot " + file + " is damaged: " + error.message());
    }
    traceError("The damaged file was renamed to " + Files::setAside(file));
    return nullptr;
}

// Returns the data in the file if another running game has changed it, and otherwise null. Also returns null
// if the file can't be read: writing it will report the error later.
Record SaveSlot::changedByOthers() const {
    try {
        const std::string text = Files::read(file);
        return text == written ? nullptr : parse(text);
    } catch (const Error&) {
        return nullptr;
    }
}

namespace {
bool isSame(const Value& a, const Value& b) { return saveText({{"", a}}) == saveText({{"", b}}); }

// Finds the differences between `before` and `now`, and makes the same changes in `others`.
template<class Table> void repeatChanges(const Table& before, const Table& now, const Table& others) {
    now.forEach([&](const auto& key, const Value& value) {
        const Value old = before[key], other = others[key];
        // Reading a missing score sets it to 0. This is no change, so it must not replace a real score.
        const bool isStart = old.isNull() && value.isNumber() && value.toFloat() == 0;
        if (isSame(value, old) || (isStart && !other.isNull())) return;
        if (value.isMap() && other.isMap())
            repeatChanges(old.isMap() ? old.to<Map>() : Map(), value.to<Map>(), other.to<Map>());
        else
            others.set(key, value);
    });
    before.forEach([&](const auto& key, const Value&) {
        if (!now.has(key)) others.remove(key);
    });
}
}

// Another running game may have changed the file. Keep its changes, except where this game has changed the
// same value.
std::string SaveSlot::withOthers(const std::string& text) const {
    const Record all = changedByOthers();
    if (!all) return text;
    repeatChanges(written.empty() ? Record() : parseSaveText(written), data, all);
    return saveText(all);
}

bool SaveSlot::write() {
    if (FlxSave::isDelayed) {
        writeState = Waiting;
        return lastAnswer;
    }
    if (writeState == Waiting) writeState = Written;
    try {
        if (data.size() == 0 && written.empty()) return lastAnswer = true;
        if (isBlocked) throw Error("Could not write " + file + ": the existing file can't be read");
        std::string text = saveText(data);
        if (text != written || !Files::exists(file)) {
            Files::createFolder(file.substr(0, file.rfind('/')));
            Files::save(file, withOthers(text));
            written = std::move(text);
        }
        return lastAnswer = true;
    } catch (const Error& error) {
        traceError(error.message());
        return lastAnswer = false;
    }
}

bool FlxSave::bind(const std::string& name, const std::string& path) {
    close();
    Slots& all = slots();
    if (all.folder.empty()) setFolder(defaultFolder());
    const std::string wanted = withoutWaysUp(path + "/" + name);
    const auto file = Files::resolveInside(all.folder, wanted + ".save");
    if (name.empty() || !file) return false;

    static const bool flushesAtExit = std::atexit(flushAll) == 0;
    (void)flushesAtExit;
    // Ignore letter case, as `Files` does.
    std::shared_ptr<SaveSlot>& slot = all.byFile[lowerCase(*file)];
    if (!slot) {
        slot = std::make_shared<SaveSlot>();
        slot->file = *file;
        slot->load();
    } else if (slot->isBlocked) {
        slot->load(); // perhaps it can be read by now
    }
    slot_ = slot;
    data = slot->data;
    name_ = name;
    path_ = path;
    return true;
}

bool FlxSave::flush() {
    if (!slot_) return false;
    if (slot_->writeState != SaveSlot::Free) {
        slot_->writeState = SaveSlot::Waiting;
        return slot_->lastAnswer;
    }
    slot_->writeState = SaveSlot::Written;
    return slot_->write();
}

Record FlxSave::changedByOthers() const { return slot_ ? slot_->changedByOthers() : nullptr; }

bool FlxSave::erase() {
    if (!slot_) return false;
    data.clear();
    slot_->writeState = SaveSlot::Free;
    slot_->written.clear();
    try {
        // Write an empty slot instead of deleting the file. Otherwise, another running game that still has
        // the data would write all of it again.
        if (Files::exists(slot_->file)) Files::write(slot_->file, slot_->written = saveText(data));
        return true;
    } catch (const Error& error) {
        traceError(error.message());
        return false;
    }
}

bool FlxSave::close() {
    const bool good = !slot_ || slot_->write();
    slot_ = nullptr;
    data = nullptr;
    return good;
}

std::string FlxSave::validate(const std::string& text) {
    static constexpr std::string_view unfit = " ~%&\\;:\"',<>?#";
    std::string valid;
    bool inRun = false;
    for (const char c : text) {
        const bool isUnfit = unfit.find(c) != unfit.npos;
        if (!isUnfit)
            valid += c;
        else if (!inRun)
            valid += '-';
        inRun = isUnfit;
    }
    return valid;
}

void FlxSave::setFolder(const std::string& folder) {
    flushAll();
    slots().byFile.clear();
    slots().folder = folder;
}

void FlxSave::endFrame() {
    for (const auto& [file, slot] : slots().byFile) {
        if (slot->writeState == SaveSlot::Waiting && !isDelayed) slot->write();
        if (slot->writeState == SaveSlot::Written) slot->writeState = SaveSlot::Free;
    }
}

void FlxSave::flushAll() {
    isDelayed = false;
    for (const auto& [file, slot] : slots().byFile) slot->write();
}
