// Work beside the main thread: decoding, reading, waiting for the network. What runs there sees only plain
// data that it was given by copy, never an object.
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

// Runs `work()` on another thread and hands its result to `done(result)` on the main thread. `done` stays on
// the main thread, so it may hold references. What `work` throws is thrown again by takeResults().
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

// Runs a function on the main thread, in the next takeResults(). Any thread may call it, such as that of a
// library's callback. The function holds no Ref; a Weak that was made on the main thread is fine.
void post(std::function<void()> function);

// Main thread only. Takes in what has finished; the frame calls it once.
void takeResults();
// Takes in results until no work is left, also what they start themselves.
void waitForBackground();
// True while stopBackground() waits: work that takes long looks at it and gives up.
const std::atomic<bool>& isBackgroundStopping();
// Waits for running work and drops the rest with all results. Happens by itself when the program ends.
void stopBackground();
