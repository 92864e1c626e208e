#include "core/Process.h"

#include "core/Log.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

extern char** environ;

namespace {
// Runs a program, waits for its end and returns its exit code. Appends its standard output to `output`,
// unless that is null.
int start(const std::string& program, const std::vector<std::string>& arguments, std::string* output) {
    std::vector<char*> values = {const_cast<char*>(program.c_str())};
    for (const std::string& argument : arguments) values.push_back(const_cast<char*>(argument.c_str()));
    values.push_back(nullptr);

    int pipe[2] = {-1, -1};
    if (output && pipe2(pipe, O_CLOEXEC) != 0) return 127;
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    if (output) posix_spawn_file_actions_adddup2(&actions, pipe[1], STDOUT_FILENO);
    pid_t child;
    const int error = posix_spawnp(&child, program.c_str(), &actions, nullptr, values.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (output) {
        close(pipe[1]);
        char data[4096];
        ssize_t count;
        while ((count = read(pipe[0], data, sizeof data)) > 0 || (count < 0 && errno == EINTR))
            if (count > 0) output->append(data, std::size_t(count));
        close(pipe[0]);
    }
    if (error) return 127;
    int status = 0;
    while (waitpid(child, &status, 0) < 0)
        if (errno != EINTR) return 127;
    return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}
}

int run(const std::string& program, const std::vector<std::string>& arguments) {
    return start(program, arguments, nullptr);
}

ProcessResult runAndRead(const std::string& program, const std::vector<std::string>& arguments) {
    ProcessResult result;
    result.exitCode = start(program, arguments, &result.output);
    return result;
}

void openOnDesktop(const std::string& place) {
    // `setsid` lets the program stay open when the terminal that started the game is closed.
    std::thread([place] {
        if (run("setsid", {"xdg-open", place}) == 127)
            traceWarning("Can't open " + place + ": install the package xdg-utils");
    }).detach();
}

std::string findProgram(const std::string& name) {
    const char* path = std::getenv("PATH");
    std::string folders = path ? path : "/usr/local/bin:/usr/bin:/bin";
    for (std::size_t begin = 0; begin <= folders.size();) {
        const std::size_t end = std::min(folders.find(':', begin), folders.size());
        const std::string file = folders.substr(begin, end - begin) + "/" + name;
        if (end > begin && access(file.c_str(), X_OK) == 0) return file;
        begin = end + 1;
    }
    return "";
}
