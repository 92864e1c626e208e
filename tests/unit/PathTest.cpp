#include "core/Path.h"
#include "core/core.h"
#include "flixel/math/FlxPoint.h"

#include <gtest/gtest.h>

namespace {
TEST(Path, ReadsAndWritesMembers) {
    const auto point = make<FlxPoint>(1, 2);
    const Value root = Record{{"points", List<Ref<FlxPoint>>{nullptr, point}}, {"map", Map{{"a b", 3}}}};
    EXPECT_EQ(Path("points[1].y").get(root), Value(2));
    EXPECT_EQ(Path("map.a b").get(root), Value(3));
    EXPECT_EQ(Path("points[0].y").get(root), Value());
    EXPECT_EQ(Path("points.length").get(root), Value(2));
    EXPECT_EQ(Path("[1]").get(List<int>{4, 5}), Value(5));

    Path("points[1].x").set(root, "7");
    Path("points[0].x").set(root, 8);
    Path("map.new").set(root, 9);
    EXPECT_EQ(point->x(), 7);
    EXPECT_EQ(Path("map.new").get(root), Value(9));
    EXPECT_THROW(Path("points[1].z").set(root, 1), Error);
    EXPECT_THROW(Path("none[0]").get(root), Error);
}

TEST(Path, SplitsForRepeatedUse) {
    const Value root = Record{{"point", make<FlxPoint>(1, 2)}};
    const Path path("point.x");
    EXPECT_EQ(path.last().get(path.holder(root)), Value(1));
    // The same path works for objects of different classes.
    EXPECT_EQ(path.get(Record{{"point", Record{{"x", "text"}}}}), Value("text"));
}

TEST(Path, RefusesWrongForms) {
    for (const char* text : {"", ".", "a.", ".a", "a..b", "a[", "a[x]", "a[1", "a[1]b", "a[]"})
        EXPECT_THROW(Path{text}, Error) << text;
}
}
