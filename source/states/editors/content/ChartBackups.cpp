#include "states/editors/content/ChartBackups.h"

#include "backend/RecordFile.h"
#include "core/Files.h"

#include <algorithm>
#include <ctime>
#include <filesystem>

namespace {
constexpr const char* dateFormat = "_%Y-%m-%d_%H-%M-%S";
constexpr std::size_t dateLength = 20;

std::string now() {
    const std::time_t time = std::time(nullptr);
    std::tm local{};
    localtime_r(&time, &local);
    char text[dateLength + 1];
    return {text, std::strftime(text, sizeof text, dateFormat, &local)};
}

// As text it sorts by time. Empty for a name without one.
std::string dateOf(std::string name) {
    name.resize(name.size() - std::string_view(ChartBackups::ending).size());
    if (name.size() < dateLength) return "";
    const std::string date = name.substr(name.size() - dateLength);
    std::tm parts{};
    const char* end = strptime(date.c_str(), dateFormat, &parts);
    return end && *end == 0 ? date : "";
}

// Without folder and extension.
std::string baseName(std::string path) {
    if (path.empty()) return "unknown";
    path.erase(0, path.find_last_of("/\\") + 1);
    return path.substr(0, path.rfind('.'));
}
}

std::vector<std::string> ChartBackups::list() {
    if (!Files::isFolder(folder)) return {};
    std::vector<std::string> names = Files::list(folder);
    std::erase_if(names, [](const std::string& name) { return !name.ends_with(ending); });
    return names;
}

std::string ChartBackups::newerThan(const std::string& chartPath) {
    std::error_code error; // a file that isn't there has the earliest time
    const auto timeOf = [&](const std::string& path) {
        return std::filesystem::last_write_time(path, error);
    };
    std::vector<std::string> names = list();
    std::ranges::sort(names, std::greater(), [&](const std::string& name) { return timeOf(folder + name); });
    for (const std::string& name : names) {
        if (timeOf(folder + name) <= timeOf(chartPath)) break;
        if (!name.starts_with(baseName(chartPath) + "_")) {
            if (chartPath.empty()) break; // the last new chart has got its file since
            continue;
        }
        // Other mods may have charts of that name.
        const Record chart = readRecord(folder + name);
        std::string path = chart ? chart["__original_path"].to<std::string>() : "";
        std::ranges::replace(path, '\\', '/');
        if (path == chartPath) return name;
    }
    return "";
}

void ChartBackups::write(const std::string& chartPath, const std::string& text, int limit) {
    const std::string written = baseName(chartPath) + now() + ending;
    Files::createFolder(folder);
    Files::save(folder + written, text);
    // A game that was killed may have left parts of any backup.
    for (const std::string& name : Files::list(folder))
        if (const std::size_t end = name.find(std::string(ending) + '.'); end != name.npos)
            Files::removeLeftovers(folder + name.substr(0, end) + ending);

    std::vector<std::string> names = list();
    if (limit < 1 || int(names.size()) <= limit) return;
    // The new one counts, but the clock may have been set back.
    std::erase_if(names, [&](const std::string& name) { return name == written || dateOf(name).empty(); });
    std::ranges::sort(names, {}, dateOf);
    for (std::size_t i = 0; i + std::size_t(limit) - 1 < names.size(); ++i) Files::remove(folder + names[i]);
}
