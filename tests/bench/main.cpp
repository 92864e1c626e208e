// Runs the benchmarks and prints their results. Of the game's messages, only warnings and errors are printed.
#include <benchmark/benchmark.h>

#include <cstdio>
#include <fstream>
#include <memory>

#include <unistd.h>

int main(int count, char** arguments) {
    benchmark::Initialize(&count, arguments);
    if (benchmark::ReportUnrecognizedArguments(count, arguments)) return 2;
    std::ofstream terminal("/dev/fd/" + std::to_string(dup(STDOUT_FILENO)), std::ios::app);
    if (!terminal || !std::freopen("/dev/null", "w", stdout)) return 2;
    const std::unique_ptr<benchmark::BenchmarkReporter> report(benchmark::CreateDefaultDisplayReporter());
    report->SetOutputStream(&terminal);
    benchmark::RunSpecifiedBenchmarks(report.get());
}
