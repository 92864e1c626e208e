#include "std/Sys.h"

#include "core/core.h"

#include <chrono>
#include <filesystem>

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
