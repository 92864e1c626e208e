#include "states/editors/content/Kadra.h"
#include "backend/Chart.h"
#include "backend/Difficulty.h"
#include "core/Json.h"
#include "haxe/format/JsonPrinter.h"

#include <gtest/gtest.h>

#include <tuple>

namespace {
Record record(const char* text) { return parseJson(text).to<Record>(); }

class KadraTest : public testing::Test {
protected:
    KadraTest() { Difficulty::resetList(); }
    // Writes the value as JSON and reads it again, because the game converts charts from files.
    static Record reread(const Value& value) { return parseJson(jsonText(value)).to<Record>(); }
    static Record toKelvo(const Record& pack) {
        return Kadra::convertToKelvo(reread(pack["chart"]), reread(pack["metadata"]));
    }
    static Record hardOf(const Record& result) {
        return result["difficulties"].to<Map>()["hard"].to<Record>();
    }
    // Returns a text with one part for each section: "p" or "o" for the player's or the opponent's side, the
    // new tempo if there is one, and the notes.
    static std::string describe(const Record& chart) {
        std::string text;
        for (const Section section : Chart(chart).sections()) {
            text += section.mustHitSection() ? 'p' : 'o';
            if (section.newTempo()) text += jsonText(*section.newTempo());
            for (const ChartNote note : section.notes()) text += " " + jsonText(note.data);
            text += "|";
        }
        return text;
    }
    static Record metadata(const char* timeChanges) {
        return record((std::string(R"({"version": "2.2.3", "songName": "Pier", "timeChanges": )") +
                       timeChanges +
                       R"(, "playData": {"difficulties": ["hard"], "characters": {"player": "bf"}}})")
                          .c_str());
    }
};

TEST_F(KadraTest, BringsASongBack) {
    const Record song = record(R"({
        "song": "Pier", "bpm": 133, "speed": 2.5, "player1": "bf", "player2": "dad", "stage": "stage",
        "events": [[100, [["Hey!", "bf", ""], ["Play Sound", "bell", "1"]]]],
        "notes": [
            {"mustHitSection": true, "sectionNotes": [[0, 1, 0], [1804.5, 4, 300, "Hey!"]]},
            {"mustHitSection": true, "sectionBeats": 4, "sectionNotes": []},
            {"mustHitSection": false, "changeBPM": true, "bpm": 90, "sectionNotes": [[3700, 7, 0]]},
            {"mustHitSection": true, "sectionNotes": []}
        ]})");
    const std::string before = jsonText(song);
    const Record pack = Kadra::exportSong(song);
    EXPECT_EQ(jsonText(song), before);
    EXPECT_EQ(jsonText(pack["metadata"].get("playData").get("difficulties")), R"(["easy","normal","hard"])");
    EXPECT_EQ(jsonText(pack["metadata"].get("playData").get("characters")),
              R"({"player":"bf","girlfriend":"","opponent":"dad"})");

    const Record result = toKelvo(pack), hard = hardOf(result);
    EXPECT_EQ(describe(hard), R"(p [0,1,0]|p [1804.5,4,300,"Hey!"]|o90 [3700,7,0]|p|)");
    EXPECT_EQ(Chart(hard).speed(), 2.5);
    EXPECT_EQ(Chart(hard).bpm(), 133);
    EXPECT_EQ(jsonText(result["events"]),
              R"({"events":[[100,[["Hey!","bf",""]]],[100,[["Play Sound","bell","1"]]]],)"
              R"("format":"kelvo_v1_convert"})");
}

TEST_F(KadraTest, KeepsTheTempoOfAChartWithoutSections) {
    const Record result = toKelvo(Kadra::exportSong(record(R"({"song": "Pier", "bpm": 133, "notes": []})")));
    EXPECT_EQ(Chart(hardOf(result)).bpm(), 133);
}

TEST_F(KadraTest, PlacesSectionsByTempoAndCamera) {
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {R"([{"t": 0, "bpm": 120}])", R"({"notes": {"hard": [{"t": 9500, "d": 2, "k": "normal"}]}})",
         "o|o|o|o|o [9500,2,0]|"},
        {R"([{"t": 3000, "bpm": 150}, {"t": 0, "bpm": 120}])",
         R"({"notes": {"hard": [{"t": 5700, "d": 0}]}})", "o|o|o150|o [5700,0,0]|"},
        {R"([{"t": 500, "bpm": 120}])",
         R"({"events": [{"t": 4000, "e": "FocusCamera", "v": 1}, {"t": 0, "e": "FocusCamera", "v": {"char": 0}}]})",
         "p|p|o|"},
        {R"([{"t": 0, "bpm": 0}, {"t": 2400, "bpm": -3}])", R"({"notes": {"hard": [{"t": 2400, "d": 3}]}})",
         "o|o [2400,3,0]|"},
        {"[]", R"({"notes": {"easy": [{"t": 9000}]}})", "o|"},
    };
    for (const auto& [tempo, chart, expected] : cases) {
        const Record result = Kadra::convertToKelvo(record(chart), metadata(tempo));
        EXPECT_EQ(describe(hardOf(result)), expected) << tempo << chart;
        EXPECT_TRUE(result["events"].isNull());
    }
}

TEST_F(KadraTest, TakesValuesOfAnyKind) {
    const Record chart = record(R"({"events": [
        {"t": 1, "e": "FocusCamera", "v": {"zoom": 50}}, {"t": 2, "e": "a", "v": ["x", 2, "z"]},
        {"t": 3, "e": "b", "v": true}, {"t": 4, "e": "c"}, null]})");
    EXPECT_EQ(
        jsonText(Kadra::convertToKelvo(chart, metadata("[]"))["events"].get("events")),
        R"([[1,[["FocusCamera","50",""]]],[2,[["a","x","2"]]],[3,[["b","true",""]]],[4,[["c","",""]]]])");
}

TEST_F(KadraTest, RefusesWhatWouldNeverEnd) {
    EXPECT_THROW(Kadra::exportSong(record(R"({"bpm": 0, "notes": [{}]})")), Error);
    EXPECT_THROW(Kadra::exportSong(record(R"({"bpm": 9, "notes": [{"changeBPM": true, "bpm": -1}]})")),
                 Error);
    EXPECT_NO_THROW(Kadra::exportSong(record(R"({"notes": [{"changeBPM": true}]})")))
        << "a missing tempo counts as 100, as in the game";
    EXPECT_NO_THROW(Kadra::exportSong(record(R"({"events": []})")));
    EXPECT_THROW(Kadra::convertToKelvo(record(R"({"notes": {"hard": [{"t": 1e12}]}})"), metadata("[]")),
                 Error);
}
}
