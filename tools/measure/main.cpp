#include <iostream>
#include <map>

#include "tools/measure/figure.h"

namespace {

std::map<std::string, std::chrono::nanoseconds>& Budgets() {
    static std::map<std::string, std::chrono::nanoseconds> budgets;
    return budgets;
}

std::string Readable(double nanoseconds) {
    const char* unit = "ns";
    for (const char* larger : {"µs", "ms", "s"})
        if (nanoseconds >= 1000) nanoseconds /= 1000, unit = larger;
    char text[32];
    std::snprintf(text, sizeof text, nanoseconds < 10 ? "%.1f %s" : "%.0f %s", nanoseconds, unit);
    return text;
}

class Table : public benchmark::BenchmarkReporter {
    bool ReportContext(const Context&) override {
        std::cout << "   costs   may cost\n";
        return true;
    }
    void ReportRuns(const std::vector<Run>& runs) override {
        for (auto& run : runs) {
            auto counter = [&](const char* name) {
                const auto found = run.counters.find(name);
                return found == run.counters.end() ? 0. : found->second.value;
            };
            const double items = counter("items_per_second"), measured = counter("seconds");
            const double cost = measured ? measured * 1e9
                                : items  ? 1e9 / items
                                         : run.real_accumulated_time * 1e9 / double(run.iterations);
            const double budget = double(Budgets().at(run.run_name.function_name).count());
            // "µ" takes two bytes.
            auto column = [](const std::string& text, size_t width) {
                width += text.find("µ") != text.npos;
                return std::string(width - std::min(width, text.size()), ' ') + text;
            };
            std::cout << column(Readable(cost), 8) << column(Readable(budget), 11) << "   " << run.benchmark_name()
                      << (cost > budget ? "   TOO SLOW" : "") << std::endl;
        }
    }
};

}  // namespace

Figure::Figure(const char* what, std::chrono::nanoseconds budget, void (*run)(benchmark::State&)) {
    Budgets()[what] = budget;
    benchmark::RegisterBenchmark(what, run);
}

int main(int count, char** words) {
    benchmark::Initialize(&count, words);
    if (benchmark::ReportUnrecognizedArguments(count, words)) return 2;
    Table table;
    benchmark::RunSpecifiedBenchmarks(&table);
}
