#include "core/Background.h"
#include "core/core.h"

#include <gtest/gtest.h>

#include <thread>

namespace {
TEST(Background, HandsResultsToTheMainThread) {
    const List<int> results;
    const auto here = std::this_thread::get_id();
    for (int i = 0; i < 100; ++i)
        background([i] { return std::make_unique<int>(i); },
                   [results, here](std::unique_ptr<int> result) {
                       EXPECT_EQ(std::this_thread::get_id(), here);
                       results.push(*result);
                       // waitForBackground() also waits for work that a result starts.
                       if (*result == 0) background([] {}, [results] { results.push(100); });
                   });
    std::thread([&] { post([&] { results.push(101); }); }).join();
    waitForBackground();
    results.sort(std::less());
    ASSERT_EQ(results.size(), 102u);
    for (int i = 0; i < 102; ++i) EXPECT_EQ(results[i], i);
}

TEST(Background, PassesErrorsOnAndLosesNoResult) {
    int done = 0;
    background([]() -> int { throw Error("broken"); }, [&](int) { done += 10; });
    EXPECT_THROW(waitForBackground(), Error);
    background([] {}, [&] { ++done; });
    waitForBackground();
    EXPECT_EQ(done, 1);
}

TEST(Background, FreesCallbacksWhenStopped) {
    const std::size_t before = Object::count();
    for (int i = 0; i < 50; ++i) background([] {}, [record = Record()] {});
    stopBackground();
    EXPECT_EQ(Object::count(), before);
    bool done = false;
    background([] {}, [&] { done = true; });
    waitForBackground();
    EXPECT_TRUE(done);
}
}
