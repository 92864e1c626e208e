#include "Report.h"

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
