// What the readers of chart text share: lines with their numbers, sections, fields, whole and decimal numbers.
#pragma once
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace Durazi {

// A chart that can't be read. Says which line, in a text for the chart's author.
struct BeatmapError : std::runtime_error {
    BeatmapError(int line, const std::string& what);
    int line;
};

struct ChartLine {
    std::string_view text;
    int number;

    std::vector<std::string_view> Split(std::string_view separators) const;
    // The text behind "key:", up to a second colon; absent for a line of another key.
    bool HasKey(std::string_view key, std::string_view& value) const;
    int Whole(std::string_view field) const;       // throws BeatmapError
    double Decimal(std::string_view field) const;  // throws BeatmapError
    // The field at the index, or an error that says what is missing.
    std::string_view Field(const std::vector<std::string_view>& fields, size_t index) const;
};

bool ReadWhole(std::string_view text, int& number);  // false: no whole number, or out of range

// Calls read(section, line) for every line inside a section. The section is the text between the brackets.
template <class Read>
void ForEachChartLine(std::string_view text, Read read) {
    std::string_view section;
    for (int number = 1; !text.empty(); ++number) {
        size_t end = std::min(text.find('\n'), text.size());
        std::string_view whole = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        while (!whole.empty()) {  // a carriage return ends a line too
            size_t part = std::min(whole.find('\r'), whole.size());
            std::string_view line = whole.substr(0, part);
            whole.remove_prefix(std::min(part + 1, whole.size()));
            if (line.empty()) continue;
            if (line[0] == '[')
                section = line.size() > 2 ? line.substr(1, line.size() - 2) : std::string_view();
            else if (!section.empty())
                read(section, ChartLine{line, number});
        }
    }
}

// A hit object as every reader sees it: which column, when, and how it sounds.
struct HitObject {
    int column;
    int time, endTime;  // milliseconds; the end of a held object only, else 0
    bool whistle, finish, clap, held;

    float Start() const { return float(time) / 1000; }
    float End() const { return float(endTime) / 1000; }
};
// False: the horizontal place is no number, which was logged as `complaint` and costs only this object.
bool ReadHitObject(const ChartLine& line, int laneCount, std::string_view complaint, HitObject& object);

}  // namespace Durazi
