#include "states/editors/content/KadraCommands.h"

#include "backend/CoolUtil.h"
#include "backend/CurrentSong.h"
#include "backend/Difficulty.h"
#include "backend/Paths.h"
#include "backend/ui/KelvoUIButton.h"
#include "backend/ui/KelvoUIInputText.h"
#include "core/Files.h"
#include "core/Json.h"
#include "core/Split.h"
#include "flixel/util/FlxColor.h"
#include "states/editors/ChartingState.h"
#include "states/editors/content/BasePrompt.h"
#include "states/editors/content/FileDialogHandler.h"
#include "states/editors/content/Kadra.h"
#include "states/editors/content/KelvoJsonPrinter.h"

namespace {
const List<std::string> chartLists = {"events", "notes", "scrollSpeed"},
                        metadataLists = {"characters", "difficulties", "timeChanges"};
constexpr const char* saveTitle = "Save Kadra Chart/Metadata JSONs";

// Returns the name of a chart's file, which contains the difficulty unless that is the default.
std::string fileOf(const std::string& song, const std::string& difficulty) {
    const bool isDefault = difficulty == Paths::formatToSongPath(Difficulty::defaultDifficulty);
    return ChartingState::fileNameOf(song) + (isDefault ? "" : "-" + difficulty) + ".json";
}

// Returns a message about the parts of a chart that the Kadra layout can't store, or an empty text.
std::string lossesOf(const Record& song) {
    const Chart chart(song);
    bool hasGirlfriend = false, hasAlternatives = false;
    for (const Section section : chart.sections()) {
        hasGirlfriend |= section.gfSection();
        hasAlternatives |= section.altAnim();
    }
    std::string losses;
    const auto add = [&](bool isThere, const std::string& what) {
        if (isThere) losses += (losses.empty() ? "\nThe files don't contain " : ", ") + what;
    };
    add(chart.offset() != 0, "the audio offset of " + Value(chart.offset()).toText() + " ms");
    add(hasGirlfriend, "girlfriend sections");
    add(hasAlternatives, "alternative animations");
    return losses;
}
}

// Writes the files one after another, and asks before it replaces an existing file. If the user refuses, it
// stops, or only skips that file if `skipsRefused` is true.
void KadraCommands::saveFiles(const std::string& folder, std::deque<NewFile> files, bool skipsRefused,
                              const std::string& remark) {
    if (files.empty()) {
        if (editor_.overwriteSavedSomething)
            editor_.showOutput("Files saved successfully to: " + folder + "!" + remark);
        return;
    }
    const NewFile file = std::move(files.front());
    files.pop_front();
    const auto goOn = [=, this] { saveFiles(folder, files, skipsRefused, remark); };
    editor_.overwriteCheck(folder + "/" + file.name, file.name, file.text, goOn, skipsRefused);
}

void KadraCommands::savePack(const Record& pack, const std::string& remark) {
    const std::string base = ChartingState::fileNameOf(pack["metadata"].get("songName").to<std::string>());
    editor_.overwriteSavedSomething = false;
    saveFiles(*editor_.fileDialog->path,
              {{base + "-chart.json", KelvoJsonPrinter::print(pack["chart"], chartLists)},
               {base + "-metadata.json", KelvoJsonPrinter::print(pack["metadata"], metadataLists)}},
              false, remark);
}

// Asks for the artist and the charter, and for the difficulties if `difficulties` isn't null. The answers are
// written into `metadata` and `difficulties`.
void KadraCommands::askForMetadata(const Record& metadata, const List<std::string>& difficulties,
                                   const Function<void()>& onSave) {
    const auto addContent = [=](const Ref<BasePrompt>& prompt) {
        PageBuilder page = prompt->addPage(30, 80);
        const auto addCredit = [&](double x, const char* label, const char* member) {
            const auto field =
                page.addField(x, 0, label, 120, [=](const std::string& text) { metadata.set(member, text); });
            field->set_text(metadata[member].to<std::string>());
        };
        addCredit(difficulties ? 0 : 25, "Artist/Composer:", "artist");
        addCredit(difficulties ? 150 : 215, "Charter:", "charter");
        if (difficulties) {
            std::string names;
            for (const std::string& id : difficulties) names += (names.empty() ? "" : ", ") + id;
            const auto field = page.addField(0, 42, "Difficulties:", 160, [=](const std::string& text) {
                difficulties.clear();
                for (const std::string& part : split(text, ","))
                    if (const std::string id = CoolUtil::trim(part); !Paths::formatToSongPath(id).empty())
                        difficulties.push(ChartingState::fileNameOf(id));
            });
            field->set_forceCase(2);
            field->set_text(names);
        }
        BasePrompt* const box = prompt.get();
        const auto save = box->addButton("Save", 40, [=] {
            box->close();
            onSave();
        });
        save->paint(FlxColor::GREEN);
        const auto cancel = box->addButton("Cancel", 140, [=] { box->close(); });
        for (const Ref<KelvoUIButton>& button : {save, cancel}) button->set_y(box->bg->y() + 120);
    };
    editor_.openSubState(make<BasePrompt>(420, 160, "Metadata", addContent));
}

void KadraCommands::save() {
    editor_.chooseFolder(saveTitle, [this] {
        editor_.updateChartData();
        const Record pack = Kadra::exportSong(CurrentSong::SONG);
        const std::string losses = lossesOf(CurrentSong::SONG);
        askForMetadata(pack["metadata"].to<Record>(), nullptr, [=, this] { savePack(pack, losses); });
    });
}

void KadraCommands::convertTo() {
    editor_.chooseFile("song.json", "Open a Kelvo Engine Chart JSON", [this] {
        const std::string path = *editor_.fileDialog->path;
        const Record chart = editor_.readSong(path, *editor_.fileDialog->data, "Kelvo Engine 0.x.x");
        if (!chart) return;
        ChartingState::convertOldFormat(chart);
        const Record pack = Kadra::exportAs(chart, {});
        const List<std::string> difficulties{"easy", "normal", "hard"};
        askForMetadata(pack["metadata"].to<Record>(), difficulties, [=, this] {
            if (difficulties.empty())
                return editor_.showOutput("Error: You need atleast one difficulty to export.", true);
            const std::string remark =
                packDifficulties(pack, chart, path.substr(0, path.rfind('/') + 1), difficulties);
            editor_.chooseFolder(saveTitle, [=, this] { savePack(pack, remark + lossesOf(chart)); });
        });
    });
}

// Adds the notes and the scroll speed of each difficulty from its own file, then the events from the song's
// events file. If no difficulty has a file, all get the notes of `opened`. Returns a message about missing
// files.
std::string KadraCommands::packDifficulties(const Record& pack, const Record& opened,
                                            const std::string& folder,
                                            const List<std::string>& difficulties) {
    const Value chart = pack["chart"];
    const List<std::string> packed;
    const auto add = [&](const std::string& id, const Record& song) {
        const Value part = Kadra::exportAs(song, {id})["chart"];
        for (const char* member : {"scrollSpeed", "notes"})
            chart.get(member).set(id, part.get(member).get(id));
        packed.push(id);
    };
    const auto read = [](const std::string& path) -> Record {
        if (!Files::exists(path)) return nullptr;
        const Record song = ChartingState::readChart(path, Files::readText(path));
        if (song) ChartingState::convertOldFormat(song);
        return song;
    };
    std::string missing;
    for (const std::string& id : difficulties) {
        const std::string file = fileOf(opened["song"].to<std::string>(), id);
        if (const Record song = read(folder + file))
            add(id, song);
        else
            missing += (missing.empty() ? "\nMissing: " : ", ") + file;
    }
    if (packed.empty()) {
        missing = "\nAll difficulties contain the opened chart.";
        for (const std::string& id : difficulties) add(id, opened);
    }
    pack["metadata"].get("playData").set("difficulties", packed);

    if (const Record file = read(folder + "events.json")) {
        const auto events = chart.get("events").to<List<Value>>();
        for (const Value& event : Kadra::exportAs(file, {})["chart"].get("events").to<List<Value>>())
            events.push(event);
        chart.set("events", Kadra::sorted(events));
    }
    return missing;
}

void KadraCommands::convertFrom() {
    const auto lacks = [](const Value& record, std::initializer_list<const char*> members) {
        return !record.isRecord() ||
               std::ranges::any_of(members, [&](const char* member) { return record.get(member).isNull(); });
    };
    const auto read = [this] {
        try {
            return parseJson(*editor_.fileDialog->data);
        } catch (const Error& error) {
            throw Error(*editor_.fileDialog->path + ": " + error.message());
        }
    };
    const auto save = [this](const Record& result) {
        std::deque<NewFile> files;
        result["difficulties"].to<Map>().forEach([&](const Value& id, const Value& chart) {
            const std::string difficulty = ChartingState::fileNameOf(id.toText());
            files.push_back({fileOf(chart.get("song").to<std::string>(), difficulty),
                             KelvoJsonPrinter::print(chart, {"sectionNotes", "events"})});
        });
        if (const Value events = result["events"]; !events.isNull())
            files.push_back({"events.json", KelvoJsonPrinter::print(events, {"events"})});
        editor_.overwriteSavedSomething = false;
        saveFiles(*editor_.fileDialog->path, files, true);
    };
    editor_.chooseFile("chart.json", "Open a Kadra Chart file", [=, this] {
        const Value chart = read();
        if (lacks(chart, {"version", "notes", "scrollSpeed"}))
            return editor_.showOutput("Error: File loaded is not a valid QZR Kadra chart.", true);
        editor_.chooseFile("metadata.json", "Open a Kadra Metadata file", [=, this] {
            const Value metadata = read();
            if (lacks(metadata, {"version", "playData", "songName", "timeChanges"}) ||
                !metadata.get("playData").get("difficulties").isList() ||
                metadata.get("timeChanges").to<List<Value>>().empty())
                return editor_.showOutput("Error: File loaded is not a valid QZR Kadra metadata.", true);
            for (const std::string& id : metadata.get("playData").get("difficulties").to<List<std::string>>())
                if (lacks(chart.get("notes"), {id.c_str()}))
                    return editor_.showOutput("Error: The metadata lists the difficulty \"" + id +
                                                  "\", which the chart lacks.",
                                              true);
            const Record result = Kadra::convertToKelvo(chart.to<Record>(), metadata.to<Record>());
            editor_.chooseFolder("Save Converted Kelvo JSONs", [=] { save(result); });
        });
    });
}
