#include "std/Sys.h"

#include "core/core.h"

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <thread>

const Class& Sys::classTable() {
    static const Class& table = define<Sys>("Sys")
                                    .staticMethod("time", &time)
                                    .staticMethod("getCwd", &getCwd)
                                    .staticMethod("systemName", &systemName);
    return table;
}

double Sys::time() {
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

std::string Sys::getCwd() {
    std::string folder = std::filesystem::current_path().string();
    if (!folder.ends_with('/')) folder += '/';
    return folder;
}

void Sys::exit(int code) { std::exit(code); }

std::string Sys::programPath() { return std::filesystem::read_symlink("/proc/self/exe").string(); }

void Sys::sleep(double seconds) {
    if (seconds > 0) std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
}
