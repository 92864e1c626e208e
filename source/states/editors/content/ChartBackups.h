// Copies of charts in the folder "backups", named after the chart's file and the time. Any thread may use it.
#pragma once

#include <string>
#include <vector>

struct ChartBackups {
    static constexpr const char* folder = "backups/";
    static constexpr const char* ending = "..bkp";

    static std::vector<std::string> list(); // names, in no order of time
    // Then deletes the oldest beyond the limit; 0: none. Files without a date in their names stay. What fails
    // throws an Error and deletes nothing.
    static void write(const std::string& chartPath, const std::string& text, int limit);
    // The last one of that very chart, if it holds work that its file lacks, or that has no file yet. For the
    // main thread.
    static std::string newerThan(const std::string& chartPath);
};
