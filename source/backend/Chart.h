// Typed access to the records and lists that a chart consists of. Missing or invalid values are read as
// defaults. To change a chart, write to `data`, which also keeps everything that these classes don't know.
// All times are in milliseconds.
#pragma once

#include "core/core.h"

// An entry of the wrong kind becomes an empty item. It isn't left out, so that each item has the same index
// as in the file.
template<class Item> class ChartList {
public:
    explicit ChartList(const Value& list) : data(list.to<List<Value>>()) {}
    std::size_t size() const { return data ? data.size() : 0; }
    Item operator[](std::ptrdiff_t index) const { return Item(data ? data[index] : Value()); }

    struct Iterator {
        const ChartList& list;
        std::size_t index;
        Item operator*() const { return list[std::ptrdiff_t(index)]; }
        Iterator& operator++() { return ++index, *this; }
        bool operator!=(const Iterator& other) const { return index != other.index; }
    };
    Iterator begin() const { return {*this, 0}; }
    Iterator end() const { return {*this, size()}; }

    List<Value> data;
};

// [time, lane, length, type]
class ChartNote {
public:
    explicit ChartNote(const Value& entry) : ChartNote(entry.to<List<Value>>()) {}
    explicit ChartNote(const List<Value>& entry) : data(entry) {}
    explicit operator bool() const { return bool(data); }
    double time() const { return at(0).toFloat(); }
    // 0 to 3: the player's, 4 to 7: the opponent's. 4 if the file gives no lane.
    double lane() const { return at(1).isNull() ? 4 : at(1).toFloat(); }
    double length() const; // 0 unless it is a hold note
    std::optional<std::string> type() const { return at(3).to<std::optional<std::string>>(); }

    List<Value> data;

private:
    Value at(int index) const { return data ? data[index] : Value(); }
};

// [name, value 1, value 2]
class ChartAction {
public:
    explicit ChartAction(const Value& entry) : data(entry.to<List<Value>>()) {}
    explicit operator bool() const { return bool(data); }
    std::string name() const { return at(0); }
    std::string value1() const { return at(1); }
    std::string value2() const { return at(2); }

    List<Value> data;

private:
    std::string at(int index) const { return data ? data[index].to<std::string>() : ""; }
};

// [time, list of actions]
class ChartEvent {
public:
    explicit ChartEvent(const Value& entry) : ChartEvent(entry.to<List<Value>>()) {}
    explicit ChartEvent(const List<Value>& entry) : data(entry) {}
    explicit operator bool() const { return bool(data); }
    double time() const { return data ? data[0].toFloat() : 0; }
    ChartList<ChartAction> actions() const { return ChartList<ChartAction>(data ? data[1] : Value()); }

    List<Value> data;
};

class Section {
public:
    explicit Section(const Value& entry) : data(entry.to<Record>()) {}
    explicit operator bool() const { return bool(data); }
    ChartList<ChartNote> notes() const { return ChartList<ChartNote>(at("sectionNotes")); }
    double beats() const;
    std::optional<double> newTempo() const;                               // BPM, if the tempo changes here
    bool mustHitSection() const { return at("mustHitSection").toBool(); } // the camera looks at the player
    // Whether the camera looks at the girlfriend instead. She then sings the player's notes if
    // mustHitSection() is true, and otherwise the opponent's.
    bool gfSection() const { return at("gfSection").toBool(); }
    bool altAnim() const { return at("altAnim").toBool(); }

    Record data;

private:
    Value at(std::string_view field) const { return data ? data[field] : Value(); }
};

class Chart {
public:
    explicit Chart(const Record& chart) : data(chart) {}
    explicit operator bool() const { return bool(data); }
    ChartList<Section> sections() const { return ChartList<Section>(at("notes")); }
    ChartList<ChartEvent> events() const { return ChartList<ChartEvent>(at("events")); }

    std::string song() const { return text("song"); }
    double bpm() const; // the tempo at the start of the song
    double speed() const { return at("speed").isNull() ? 1 : at("speed").toFloat(); }
    double offset() const { return at("offset").toFloat(); }
    bool needsVoices() const { return at("needsVoices").toBool(); }
    std::string stage() const { return text("stage"); } // if empty, PlayState chooses the default stage
    std::string player1() const { return text("player1"); }
    std::string player2() const { return text("player2"); }
    std::string gfVersion() const { return text("gfVersion").empty() ? "gf" : text("gfVersion"); }
    std::string arrowSkin() const { return text("arrowSkin"); }
    std::string splashSkin() const { return text("splashSkin"); }
    bool disableNoteRGB() const { return at("disableNoteRGB").toBool(); }

    Record data;

private:
    Value at(std::string_view field) const { return data ? data[field] : Value(); }
    std::string text(std::string_view field) const { return at(field).to<std::string>(); }
};
