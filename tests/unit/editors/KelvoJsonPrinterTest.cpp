#include "states/editors/content/KelvoJsonPrinter.h"
#include "core/Json.h"

#include <gtest/gtest.h>

TEST(KelvoJsonPrinter, GivesShortValuesOneLine) {
    const char* const chart = R"({
	"song": "test",
	"notes": [
		{
			"sectionNotes": [
				[0, 1, 0],
				[375.5, 6, 0]
			],
			"sectionBeats": 4,
			"mustHitSection": true
		}
	],
	"events": [
		[
			1000,
			[
				["Change Character", "gf", "speaker"]
			]
		]
	],
	"bpm": 150
})";
    EXPECT_EQ(KelvoJsonPrinter::print(parseJson(chart), {"sectionNotes", "events"}), chart);

    const char* const metadata = R"({
	"characters": {
		"player": "bf",
		"others": {"gf": "", "dad": null}
	},
	"Characters": {
		"player": "bf"
	},
	"difficulties": ["easy", "hard"],
	"offsets": [],
	"song": "AC/DC \"é\"\n\u0001"
})";
    EXPECT_EQ(KelvoJsonPrinter::print(parseJson(metadata), {"characters", "difficulties", "offsets", "song"}),
              metadata);
}

TEST(KelvoJsonPrinter, LeavesOutFunctionsAndSpreadsMapsOfMaps) {
    const Function<void()> function = [] {};
    const Record record{{"speeds", Map{{"easy", 1.2}, {"hard", 2.0}}},
                        {"maps", Map{{"a", 1}, {"b", Map{{"c", 2}}}, {"d", 3}}},
                        {"listed", Record{{"speeds", List<int>{1, 2}}, {"after", List<int>{3}}}},
                        {"call", function}};
    EXPECT_EQ(KelvoJsonPrinter::print(record, {"speeds", "maps", "listed"}),
              "{\n"
              "\t\"speeds\": {\"easy\": 1.2, \"hard\": 2},\n"
              "\t\"maps\": {\"a\": 1, \n"
              "\t\t\"b\": {\"c\": 2}, \n"
              "\t\t\"d\": 3\n"
              "\t},\n"
              "\t\"listed\": {\n"
              "\t\t\"speeds\": [1, 2],\n"
              "\t\t\"after\": [3]\n"
              "\t}\n"
              "}");
    EXPECT_EQ(KelvoJsonPrinter::print(Record{{"call", function}}), "{}");
}
