#include "states/editors/content/Kadra.h"

#include "backend/Chart.h"
#include "backend/Conductor.h"
#include "backend/Difficulty.h"
#include "backend/Paths.h"
#include "backend/RunningGame.h"
#include "backend/StageData.h"

#include <cmath>

const Class& Kadra::classTable() {
    static const Class& table = define<Kadra>("states.editors.content.Kadra")
                                    .constant("chartVersion", chartVersion)
                                    .constant("metadataVersion", metadataVersion)
                                    .staticMethod("export", &exportSong, {nullptr})
                                    .staticMethod("convertToKelvo", &convertToKelvo)
                                    .staticMethod("emptySection", &emptySection)
                                    .staticMethod("sortByTime", &sortByTime);
    return table;
}

namespace {
using Values = List<Value>;

double timeOf(const Value& entry) {
    const Record record = entry.to<Record>();
    return record ? record["t"].toFloat() : 0;
}

std::string signature(const char* tool) {
    return "Kelvo Engine v" + RunningGame::version + " - Chart Editor Kadra " + tool;
}
}

Record Kadra::emptySection() {
    return {{"sectionNotes", Values()}, {"sectionBeats", 4}, {"mustHitSection", true}};
}

int Kadra::sortByTime(const Value& a, const Value& b) {
    const double first = timeOf(a), second = timeOf(b);
    return first < second ? -1 : first > second;
}

List<Value> Kadra::sorted(const List<Value>& entries) {
    const Values copy = entries ? entries.copy() : Values();
    copy.sort([](const Value& a, const Value& b) { return sortByTime(a, b) < 0; });
    return copy;
}

namespace {
void addNotes(const Section& section, const Values& notes) {
    for (const ChartNote note : section.notes()) {
        if (!note) continue;
        const Record entry{{"t", note.data[0]}, {"d", note.data[1]}};
        if (note.length() > 0) entry.set("l", note.data[2]);
        if (const auto type = note.type(); type && !type->empty()) entry.set("k", *type);
        notes.push(entry);
    }
}

void addEvents(const Chart& chart, const Values& events) {
    for (const ChartEvent event : chart.events())
        for (const ChartAction action : event.actions()) {
            if (!action) continue;
            const Record values{{"value1", action.data[1]}, {"value2", action.data[2]}};
            events.push(Record{{"t", event.data[0]}, {"e", action.name()}, {"v", values}});
        }
}

// Creates the entry for a change of tempo. Throws if the tempo is impossible, because all later times would
// be wrong.
Record timeChange(double time, const Value& bpm) {
    if (!Conductor::isTempo(bpm.toFloat())) throw Error("The chart has an impossible tempo: " + bpm.toText());
    return {{"t", time}, {"bpm", bpm}};
}

// Reads all sections. Adds their notes to `notes` and the turns of the camera to `events`, and returns the
// changes of tempo.
Values readSections(const Chart& chart, const Values& notes, const Values& events) {
    const Values timeChanges;
    const Value bpm = chart.data["bpm"];
    timeChanges.push(timeChange(0, bpm.isNull() ? Value(chart.bpm()) : bpm));
    double time = 0, beat = Conductor::calculateCrochet(chart.bpm());
    bool looksAtPlayer = false;
    for (const Section section : chart.sections()) {
        addNotes(section, notes);
        const bool changesTempo = section && section.data["changeBPM"].toBool();
        if (const Value tempo = changesTempo ? section.data["bpm"] : Value(); !tempo.isNull()) {
            timeChanges.push(timeChange(time, tempo));
            beat = Conductor::calculateCrochet(tempo.toFloat());
        }
        if (section.mustHitSection() != looksAtPlayer) {
            looksAtPlayer = !looksAtPlayer;
            const Record target{{"char", looksAtPlayer ? 0 : 1}};
            events.push(Record{{"t", time}, {"e", "FocusCamera"}, {"v", target}});
        }
        time += std::floor(section.beats() * 4 + 0.5) / 4 * beat;
    }
    return timeChanges;
}

std::string noteStyle(const Chart& chart) {
    const std::string name = chart.stage().empty()
                                 ? StageData::vanillaSongStage(Paths::formatToSongPath(chart.song()))
                                 : chart.stage();
    const Record stage = StageData::getStageFile(name);
    const std::string style = stage["stageUI"].to<std::string>();
    const bool isPixel =
        style.empty() ? stage["isPixelStage"].toBool() : style == "pixel" || style.ends_with("-pixel");
    return isPixel ? "pixel" : "tamblo";
}

std::string credit(const Record& song, std::initializer_list<const char*> fields) {
    for (const char* field : fields)
        if (song.has(field)) return song[field].to<std::string>();
    return "Unknown";
}
}

Record Kadra::exportSong(const Record& song, const std::optional<std::string>& difficulty) {
    const List<std::string> ids;
    for (const std::string& name : difficulty ? List<std::string>{Difficulty::getString()} : Difficulty::list)
        ids.push(Paths::formatToSongPath(name));
    return exportAs(song, ids);
}

Record Kadra::exportAs(const Record& song, const List<std::string>& difficulties) {
    const Chart chart(song);
    const Values notes, events;
    addEvents(chart, events);
    const Values timeChanges = readSections(chart, notes, events);
    const Record speeds, noteLists;
    for (const std::string& id : difficulties) {
        speeds.set(id, chart.speed());
        noteLists.set(id, sorted(notes));
    }
    const std::string generatedBy = signature("Exporter");
    const Record characters{{"player", chart.player1()},
                            {"girlfriend", song["gfVersion"].to<std::string>()},
                            {"opponent", chart.player2()}};
    const Record playData{{"stage", song["stage"]},
                          {"noteStyle", noteStyle(chart)},
                          {"difficulties", difficulties},
                          {"characters", characters}};
    return {{"chart", Record{{"version", chartVersion},
                             {"generatedBy", generatedBy},
                             {"scrollSpeed", speeds},
                             {"events", sorted(events)},
                             {"notes", noteLists}}},
            {"metadata", Record{{"version", metadataVersion},
                                {"songName", song["song"]},
                                {"artist", credit(song, {"artist", "composer"})},
                                {"charter", credit(song, {"charter"})},
                                {"timeFormat", "ms"},
                                {"timeChanges", timeChanges},
                                {"generatedBy", generatedBy},
                                {"playData", playData}}}};
}

namespace {
constexpr double rounding = 1; // milliseconds; times in files aren't exact

// A section to be created in the charts of all difficulties.
struct Span {
    double start;
    bool looksAtPlayer;
    std::optional<double> newTempo;
};

bool isCameraEvent(const Record& event) {
    if (event["e"].to<std::string>() != "FocusCamera") return false;
    const Value value = event["v"];
    if (value.isRecord()) return !value.get("char").isNull();
    return value.isNumber() && (value.toFloat() == 0 || value.toFloat() == 1);
}

bool turnsToPlayer(const Value& event) {
    const Value value = event.get("v");
    return (value.isRecord() ? value.get("char") : value).toText() == "0";
}

// Returns sections of four beats each. There are enough of them for the last note, the last turn of the
// camera and the last change of tempo.
std::vector<Span> makeSpans(double tempo, const Values& timeChanges, const Values& turns, double lastNote) {
    constexpr std::size_t most = 100'000; // a time far in the future would fill the memory
    std::vector<Span> spans;
    std::size_t change = 0, turn = 0;
    bool looksAtPlayer = false;
    const auto isDue = [](const Values& list, std::size_t index, double time) {
        return index < list.size() && timeOf(list[std::ptrdiff_t(index)]) <= time + rounding;
    };
    for (double start = 0;
         spans.empty() || change < timeChanges.size() || turn < turns.size() || lastNote >= start;
         start += 4 * Conductor::calculateCrochet(tempo)) {
        if (spans.size() == most) throw Error("The chart is too long: it needs more than 100,000 sections");
        const double before = tempo;
        for (; isDue(timeChanges, change, start); ++change)
            tempo = timeChanges[std::ptrdiff_t(change)].get("bpm").toFloat();
        for (; isDue(turns, turn, start); ++turn) looksAtPlayer = turnsToPlayer(turns[std::ptrdiff_t(turn)]);
        spans.push_back({start, looksAtPlayer, tempo == before ? std::nullopt : std::optional(tempo)});
    }
    return spans;
}

Values makeSections(const std::vector<Span>& spans, const Values& notes) {
    const Values sections;
    for (const Span& span : spans) {
        const Record section = Kadra::emptySection();
        section.set("mustHitSection", span.looksAtPlayer);
        if (span.newTempo) {
            section.set("changeBPM", true);
            section.set("bpm", *span.newTempo);
        }
        sections.push(section);
    }
    std::size_t index = 0;
    for (const Value& each : notes) {
        const Record note = each.to<Record>();
        if (!note) continue;
        while (index + 1 < spans.size() && spans[index + 1].start <= timeOf(note) + rounding) ++index;
        const Values entry{note["t"], note["d"], note["l"].isNull() ? Value(0) : note["l"]};
        const std::string type = note["k"].to<std::string>();
        if (!type.empty() && type != "normal") entry.push(type);
        sections[std::ptrdiff_t(index)].get("sectionNotes").to<Values>().push(entry);
    }
    return sections;
}

// Converts an event. In the Kelvo layout it has two values at most, both texts, so further values are lost.
Value convertEvent(const Record& event) {
    const Value value = event["v"];
    const Values parts = value.isList() ? value.to<Values>() : Values();
    if (value.isRecord())
        value.to<Record>().forEach([&](const std::string&, const Value& part) { parts.push(part); });
    else if (!value.isList())
        parts.push(value);
    const Values action{event["e"], parts[0].to<std::string>(), parts[1].to<std::string>()};
    return Values{event["t"], Values{Value(action)}};
}
}

Record Kadra::convertToKelvo(const Record& chart, const Record& metadata) {
    const Record playData = metadata["playData"].to<Record>(),
                 characters = playData["characters"].to<Record>(), speeds = chart["scrollSpeed"].to<Record>(),
                 noteLists = chart["notes"].to<Record>();
    if (!characters) throw Error("The metadata contains no characters");

    const auto isTempo = [](const Value& change) { return Conductor::isTempo(change.get("bpm").toFloat()); };
    const Values timeChanges = sorted(metadata["timeChanges"].to<Values>());
    const Value first = timeChanges[0];
    const double bpm = isTempo(first) ? first.get("bpm").toFloat() : 100;
    const Values laterChanges, turns, events;
    for (const Value& change : timeChanges)
        if (change.held() != first.held() && isTempo(change)) laterChanges.push(change);
    for (const Value& each : sorted(chart["events"].to<Values>()))
        if (const Record event = each.to<Record>())
            isCameraEvent(event) ? turns.push(event) : events.push(convertEvent(event));

    const List<std::string> ids = playData["difficulties"].to<List<std::string>>();
    const auto notesOf = [&](const std::string& id) {
        return sorted(noteLists ? noteLists[id].to<Values>() : nullptr);
    };
    double lastNote = 0;
    for (const std::string& id : ids) lastNote = std::max(lastNote, timeOf(notesOf(id).back()));
    const std::vector<Span> spans = makeSpans(bpm, laterChanges, turns, lastNote);

    const Map charts;
    for (const std::string& id : ids) {
        Value speed = speeds ? speeds[id] : Value();
        if (speed.isNull() && speeds) speed = speeds["default"];
        charts.set(id, Record{{"song", metadata["songName"]},
                              {"notes", makeSections(spans, notesOf(id))},
                              {"events", Values()},
                              {"bpm", bpm},
                              {"needsVoices", true},
                              {"speed", speed.isNull() ? 1 : speed.toFloat()},
                              {"offset", 0},
                              {"stage", playData["stage"]},
                              {"player1", characters["player"]},
                              {"player2", characters["opponent"]},
                              {"gfVersion", characters["girlfriend"]},
                              {"format", "kelvo_v1_convert"},
                              {"artist", metadata["artist"]},
                              {"charter", metadata["charter"]},
                              {"generatedBy", signature("Importer")}});
    }
    const Record eventsFile{{"events", events}, {"format", "kelvo_v1_convert"}};
    return {{"difficulties", charts}, {"events", events.empty() ? Record(nullptr) : eventsFile}};
}
