#include "backend/RecordFile.h"
#include "GameFolder.h"
#include "core/Log.h"

namespace {
class RecordFileTest : public GameFolder {};

std::size_t timesTraced(const std::string& text) {
    std::size_t times = 0;
    const std::string log = traceLog();
    for (std::size_t at = log.find(text); at != log.npos; at = log.find(text, at + 1)) ++times;
    return times;
}

TEST_F(RecordFileTest, SaysOnceWhatIsWrongWithAFile) {
    write("fine.json", R"({"a": 1})");
    write("loose.json", "{a: 1,}");
    write("list.json", "[]");
    EXPECT_EQ(readRecord("fine.json")["a"], Value(1));
    EXPECT_EQ(readRecord("loose.json", parseTolerantJson)["a"], Value(1));
    clearTraceLog();
    for (int i = 0; i < 2; ++i) {
        EXPECT_FALSE(readRecord("none.json"));
        EXPECT_FALSE(readRecord("loose.json"));
        EXPECT_FALSE(readRecord("list.json"));
    }
    EXPECT_EQ(timesTraced("none.json"), 0u);
    EXPECT_EQ(timesTraced("loose.json: Invalid JSON at line 1, column 2"), 1u);
    EXPECT_EQ(timesTraced("list.json: it is not a JSON object"), 1u);
    EXPECT_THROW(requireRecord("none.json"), Error);
}
}
