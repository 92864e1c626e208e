#include "Runner.h"

#include "Report.h"

#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <deque>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <thread>

namespace fs = std::filesystem;

namespace {
constexpr std::size_t shownLogLines = 20;

std::string howItEnded(int status, bool isComplete) {
    const std::string game =
        isComplete ? "after the scenario, the game " : "before the scenario's end, the game ";
    if (WIFSIGNALED(status) && WTERMSIG(status) == SIGALRM) return game + "hung and was stopped";
    if (WIFSIGNALED(status)) return game + "crashed: " + strsignal(WTERMSIG(status));
    return game + "ended with exit code " + std::to_string(WEXITSTATUS(status));
}

void printIndented(const std::string& text) {
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) std::printf("    %s\n", line.c_str());
}

void printLogEnd(const fs::path& file) {
    std::deque<std::string> last;
    std::ifstream log(file);
    for (std::string line; std::getline(log, line); last.push_back(line))
        if (last.size() == shownLogLines) last.pop_front();
    if (!last.empty()) printIndented("its log ends:");
    for (const std::string& line : last) printIndented("  " + line);
}

void removeFolder(const fs::path& folder) {
    std::error_code ignored;
    fs::remove_all(folder, ignored);
}
}

Runner::Runner(Options options) : options_(std::move(options)) {
    std::string pattern = fs::temp_directory_path() / "drive.XXXXXX";
    if (!mkdtemp(pattern.data())) throw std::runtime_error("can't write to " + pattern);
    folder_ = pattern;
}

Runner::~Runner() { removeFolder(folder_); }

int Runner::play() {
    const std::size_t processors = std::max(1u, std::thread::hardware_concurrency());
    // With --root, all scenarios play in the same folder, so they play one after the other.
    const std::size_t most = options_.root.empty() ? std::min(processors, options_.files.size()) : 1;
    // Mesa draws with one thread for each processor. If several games run, each gets only its share of
    // threads.
    setenv("LP_NUM_THREADS", std::to_string(most > 1 ? processors / most : processors).c_str(), 0);

    for (const std::string& file : options_.files) {
        if (running_.size() >= most) finishOne();
        start(file);
    }
    while (!running_.empty()) finishOne();
    std::printf("%d passed, %d failed\n", passed_, failed_);
    return failed_ == 0 ? 0 : 1;
}

void Runner::start(const std::string& file) {
    Run run{file, folder_ / std::to_string(++started_)};
    fs::create_directories(run.folder / "saves");
    fs::path game = options_.root;
    if (game.empty()) {
        game = run.folder / "game";
        fs::copy(fs::canonical("/proc/self/exe").parent_path() / "game", game, fs::copy_options::recursive);
    }
    for (const fs::path& tweaks : options_.tweaks) {
        fs::create_directories(game / "tweaks");
        fs::copy(tweaks, game / "tweaks" / tweaks.filename(),
                 fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    }
    std::fflush(stdout);
    const pid_t process = fork();
    if (process < 0) throw std::runtime_error("can't start a process");
    if (process == 0) becomePlayer(run, game);
    running_.emplace(process, std::move(run));
}

// Called in the new process. Replaces the runner with the program that plays the scenario.
void Runner::becomePlayer(const Run& run, const fs::path& game) const {
    const std::string file = fs::absolute(run.file), report = run.folder / "report";
    const int log = open((run.folder / "log").c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600);
    const int terminal = dup(STDOUT_FILENO);
    if (log < 0 || dup2(log, STDOUT_FILENO) < 0 || dup2(log, STDERR_FILENO) < 0 || chdir(game.c_str()) != 0)
        _exit(127);
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    setenv("XDG_DATA_HOME", (run.folder / "saves").c_str(), 1);
    setenv("GLIBC_TUNABLES", "glibc.malloc.hugetlb=1", 0); // use large pages, as the script `play` does
    execl("/proc/self/exe", "drive", playOption, run.file.c_str(), file.c_str(), report.c_str(),
          std::to_string(terminal).c_str(), std::to_string(options_.seed).c_str(),
          std::to_string(options_.width).c_str(), std::to_string(options_.height).c_str(), nullptr);
    _exit(127);
}

void Runner::finishOne() {
    int status = 0;
    const auto found = running_.find(wait(&status));
    if (found == running_.end()) return;
    const Run run = std::move(found->second);
    running_.erase(found);

    const Report report = Report::read(run.folder / "report");
    std::vector<std::string> failures = report.failures;
    const bool endedWell = report.isComplete && status == 0;
    if (!endedWell) failures.push_back(howItEnded(status, report.isComplete));
    passed_ += report.passed;
    failed_ += int(failures.size());

    const std::chrono::duration<double> time = std::chrono::steady_clock::now() - run.start;
    std::printf("%s %s (%.1f s)\n", failures.empty() ? "ok  " : "FAIL", run.file.c_str(), time.count());
    for (const std::string& failure : failures) printIndented(failure);
    if (!endedWell || report.hasError) printLogEnd(run.folder / "log");
    removeFolder(run.folder);
}
