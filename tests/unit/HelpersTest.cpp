#include "core/core.h"
#include "flixel/math/FlxMath.h"
#include "flixel/math/FlxRandom.h"
#include "flixel/util/FlxSignal.h"
#include "flixel/util/FlxStringUtil.h"

#include <gtest/gtest.h>

#include <climits>
#include <cmath>

namespace {
TEST(FlxMath, WrapsAnyDistance) {
    const int cases[][4] = {{3, 0, 2, 0},   {-1, 0, 2, 2}, {-7, 0, 2, 2},
                            {100, 5, 6, 6}, {4, 4, 4, 4},  {9, 0, -1, 0}};
    for (const auto& [value, min, max, expected] : cases) EXPECT_EQ(FlxMath::wrap(value, min, max), expected);
    EXPECT_EQ(FlxMath::wrap(0, INT_MIN, INT_MAX), 0);
}

TEST(FlxMath, RoundsAndMaps) {
    EXPECT_EQ(FlxMath::roundDecimal(-1.25, 1), -1.2);
    EXPECT_EQ(FlxMath::remapToRange(5, 5, 5, 1, 2), 1);
    EXPECT_EQ(FlxMath::remapToRange(15, 0, 10, 0, 1), 1.5);
    EXPECT_EQ(FlxMath::bound(5, {}, 3), 3);
    EXPECT_EQ(FlxMath::bound(5, 7), 7);
}

TEST(FlxRandom, DrawsFromTheWholeRange) {
    const auto random = make<FlxRandom>(5);
    std::vector<int> count(6);
    for (int i = 0; i < 5000; ++i) ++count[random->Int(5, 0, {1, 3, 3, 99})];
    EXPECT_EQ(count[1] + count[3], 0);
    for (const int i : {0, 2, 4, 5}) EXPECT_NEAR(count[i], 1250, 200);
    EXPECT_EQ(random->Int(1, 2, {1, 2}), 1);
    EXPECT_EQ(random->Float(2, 2, {2}), 2);
    EXPECT_GE(random->Int(INT_MIN, INT_MAX), INT_MIN);
    EXPECT_FALSE(random->Bool(0));
    EXPECT_TRUE(random->Bool(100));
    EXPECT_TRUE(Value(random).call("getObject", std::vector<Value>{List<int>()}).isNull());

    const List<int> list{1, 2, 3, 4, 5}, same = list.copy();
    random->shuffle(list);
    EXPECT_NE(std::vector(list.begin(), list.end()), std::vector(same.begin(), same.end()));
    list.sort(std::less());
    EXPECT_EQ(std::vector(list.begin(), list.end()), std::vector(same.begin(), same.end()));
    random->set_initialSeed(9);
    const int first = random->Int();
    random->set_initialSeed(9);
    EXPECT_EQ(random->Int(), first);
}

TEST(FlxStringUtil, FormatsTimesAndSizes) {
    EXPECT_EQ(FlxStringUtil::formatTime(3725.999), "62:05");
    EXPECT_EQ(FlxStringUtil::formatTime(5.259, true), "0:05.25");
    EXPECT_EQ(FlxStringUtil::formatTime(-3), "0:00");
    EXPECT_EQ(FlxStringUtil::formatTime(std::nan("")), "0:00");
    EXPECT_EQ(FlxStringUtil::formatBytes(1023), "1023Bytes");
    EXPECT_EQ(FlxStringUtil::formatBytes(1024 * 1024 * 1.256), "1.26MB");
}

TEST(FlxSignal, CallsListenersInOrder) {
    const auto signal = make<FlxTypedSignal<int>>();
    std::string calls;
    const Function<void(int)> first = [&](int i) {
        calls += "a" + std::to_string(i);
        signal->add([&](int) { calls += "new"; });
    };
    signal->add(first);
    signal->add(first);
    signal->addOnce([&](int) {
        calls += "b";
        signal->remove(first);
    });
    signal->dispatch(1);
    EXPECT_EQ(calls, "a1b");
    EXPECT_FALSE(signal->has(first));
    signal->dispatch(2);
    EXPECT_EQ(calls, "a1bnew");

    // Each time a script reads a method such as `signal.removeAll`, it gets a new value. These values must be
    // equal, or a script couldn't remove a listener that it has added.
    const Value byName = signal, list = List<Value>();
    byName.call("removeAll");
    byName.call("add", std::vector{byName.get("removeAll")});
    EXPECT_EQ(byName.call("has", std::vector{byName.get("removeAll")}), Value(true));
    byName.call("dispatch");
    EXPECT_EQ(byName.call("has", std::vector{byName.get("removeAll")}), Value(false));
}
}
