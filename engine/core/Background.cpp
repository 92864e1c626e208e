/*
 * Runs tasks on a small pool of threads and hands the outcomes back to the thread that asks for
 * them. startTask() puts a task in `waiting`, a worker runs it without the lock and moves it to
 * `results`, and takeResults() or waitForBackground() then calls its finish() or rethrows its
 * error. post() bypasses the workers and adds straight to `results`. One mutex guards both lists,
 * the count of running tasks and the list of threads.
 */
#include "core/Background.h"

#include <algorithm>
#include <condition_variable>
#include <cstdlib>
#include <deque>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

namespace {
struct Result {
    std::unique_ptr<BackgroundTask> task; // null for a posted function
    std::function<void()> posted;
    std::exception_ptr error;
};

struct Pool {
    std::mutex mutex;
    std::condition_variable workCame, resultCame;
    std::deque<std::unique_ptr<BackgroundTask>> waiting;
    std::deque<Result> results;
    // Tasks that a worker has taken from `waiting` but not yet put in `results`. Without this
    // count, waitForBackground() could return while a task is in neither list.
    std::size_t running = 0;
    std::atomic<bool> stopping = false;
    std::vector<std::thread> threads;

    void work() {
        std::unique_lock lock(mutex);
        while (true) {
            workCame.wait(lock, [&] { return stopping || !waiting.empty(); });
            if (stopping) return;
            Result result{std::move(waiting.front()), {}, {}};
            waiting.pop_front();
            ++running;
            lock.unlock();
            try {
                result.task->run();
            } catch (...) {
                result.error = std::current_exception();
            }
            lock.lock();
            --running;
            results.push_back(std::move(result));
            resultCame.notify_all();
        }
    }
};

// Never destroyed, because a library's thread may call post() until the program has ended.
Pool& pool() {
    static Pool& pool = *new Pool;
    return pool;
}

// Needs the lock held, and leaves it released even when it throws. The callback runs unlocked
// because it may call startTask() or post(), which take the same mutex.
void takeFirst(std::unique_lock<std::mutex>& lock) {
    const Result result = std::move(pool().results.front());
    pool().results.pop_front();
    lock.unlock();
    if (result.error) std::rethrow_exception(result.error);
    if (result.task)
        result.task->finish();
    else
        result.posted();
}
}

void startTask(std::unique_ptr<BackgroundTask> task) {
    Pool& all = pool();
    const std::lock_guard lock(all.mutex);
    // Also true after stopBackground(), which empties the list, so a later task starts new
    // threads.
    if (all.threads.empty()) {
        static const bool stopsAtExit = std::atexit(stopBackground) == 0;
        (void)stopsAtExit;
        // hardware_concurrency() may return 0 if the number is unknown, which becomes 2 here.
        const unsigned count = std::clamp(std::thread::hardware_concurrency(), 2u, 8u);
        for (unsigned i = 0; i < count; ++i) all.threads.emplace_back([&all] { all.work(); });
    }
    all.waiting.push_back(std::move(task));
    all.workCame.notify_one();
}

void post(std::function<void()> function) {
    const std::lock_guard lock(pool().mutex);
    pool().results.push_back({nullptr, std::move(function), {}});
    pool().resultCame.notify_all();
}

void takeResults() {
    std::unique_lock lock(pool().mutex);
    // The count is taken once, so results that callbacks add wait for the next call. The list is
    // checked too, because a callback may itself take results.
    for (std::size_t count = pool().results.size(); count > 0 && !pool().results.empty(); --count) {
        takeFirst(lock);
        lock.lock();
    }
}

void waitForBackground() {
    Pool& all = pool();
    std::unique_lock lock(all.mutex);
    while (true) {
        all.resultCame.wait(
            lock, [&] { return !all.results.empty() || (all.waiting.empty() && all.running == 0); });
        if (all.results.empty()) return;
        takeFirst(lock);
        lock.lock();
    }
}

const std::atomic<bool>& isBackgroundStopping() { return pool().stopping; }

void stopBackground() {
    Pool& all = pool();
    std::vector<std::thread> threads;
    {
        const std::lock_guard lock(all.mutex);
        all.stopping = true;
        // The threads are joined after the lock is released, since a worker needs it to store its
        // result and leave.
        threads.swap(all.threads);
        all.workCame.notify_all();
    }
    for (std::thread& thread : threads) thread.join();
    // The callbacks may hold references, so destroy them here, on the main thread. These lists are declared
    // before the lock, so that they are destroyed after its release: a destructor may call post(),
    // which would wait for the lock forever.
    std::deque<std::unique_ptr<BackgroundTask>> waiting;
    std::deque<Result> results;
    const std::lock_guard lock(all.mutex);
    waiting.swap(all.waiting);
    results.swap(all.results);
    all.stopping = false;
}
