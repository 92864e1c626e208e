#include "Report.h"

#include "core/Error.h"

#include <algorithm>
#include <fstream>
#include <stdexcept>

Report Report::read(const std::string& file) {
    Report report;
    std::ifstream in(file);
    for (std::string entry; std::getline(in, entry, '\0');) {
        const char mark = entry.empty() ? ' ' : entry[0];
        if (mark == '+') ++report.passed;
        if (mark == '-' || mark == '!') report.failures.push_back(entry.substr(1));
        if (mark == '!') report.hasError = true;
        if (mark == '.') report.isComplete = true;
    }
    return report;
}

ReportWriter::ReportWriter(const std::string& file) : file_(std::fopen(file.c_str(), "w")) {
    if (!file_) throw std::runtime_error("can't write to " + file);
}

ReportWriter::~ReportWriter() { std::fclose(file_); }

void ReportWriter::write(char mark, const std::string& text) {
    std::fputc(mark, file_);
    std::fwrite(text.c_str(), 1, text.size() + 1, file_);
    std::fflush(file_);
}

void logStack(const Error& error) {
    constexpr std::size_t shownFrames = 15;
    std::vector<Error::Frame> stack = error.stack();
    stack.resize(std::min(stack.size(), shownFrames));
    for (const Error::Frame& frame : stack)
        std::fprintf(stderr, "%s:%d: %s\n", frame.file.c_str(), frame.line, frame.function.c_str());
}
