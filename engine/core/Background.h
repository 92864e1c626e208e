// Runs work on other threads: decoding, reading files, waiting for the network. Such work may only use plain
// data that was copied for it, never an Object.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>

class BackgroundTask {
public:
    virtual ~BackgroundTask() = default;
    virtual void run() = 0;    // on a thread of the pool
    virtual void finish() = 0; // on the main thread
};
void startTask(std::unique_ptr<BackgroundTask> task);

// Calls `work()` on another thread, then `done(result)` on the main thread. `done` may hold references,
// because it is only used and destroyed on the main thread. If `work` throws, takeResults() throws the same
// exception.
template<class Work, class Done> void background(Work work, Done done) {
    using Result = std::invoke_result_t<Work&>;
    struct Task final : BackgroundTask {
        Task(Work work, Done done) : work(std::move(work)), done(std::move(done)) {}
        void run() override {
            if constexpr (std::is_void_v<Result>)
                work();
            else
                result.emplace(work());
        }
        void finish() override {
            if constexpr (std::is_void_v<Result>)
                done();
            else
                done(std::move(*result));
        }
        Work work;
        Done done;
        std::optional<std::conditional_t<std::is_void_v<Result>, char, Result>> result;
    };
    startTask(std::make_unique<Task>(std::move(work), std::move(done)));
}

// Calls a function on the main thread, in the next takeResults(). Any thread may call post(), such as the one
// that runs a library's callback. The function must not hold a Ref, but it may hold a Weak that was made on
// the main thread.
void post(std::function<void()> function);

// Main thread only. Calls the `done` functions of finished work, and the posted functions. Called in each
// frame.
void takeResults();
// Waits until no work is left, and handles results as takeResults() does. This includes work that the results
// start.
void waitForBackground();
// True while stopBackground() waits: long-running work should check this and stop early.
const std::atomic<bool>& isBackgroundStopping();
// Waits for running work, and drops waiting work and all results. Called automatically when the program ends.
void stopBackground();
