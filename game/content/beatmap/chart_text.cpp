/*
 * Cuts chart lines into fields and turns these into checked numbers. Split returns views into the
 * line's text, which has to outlive them. Whole, Decimal and ReadWhole all convert through the
 * strict Read; the first two throw a BeatmapError with the line's number, the last answers false.
 * ReadHitObject uses both ways: a bad horizontal place skips one object, a bad or missing later
 * field throws.
 */
#include "game/content/beatmap/chart_text.h"

#include <charconv>
#include <cmath>

#include "engine/base/log.h"

namespace Durazi {

BeatmapError::BeatmapError(int line, const std::string& what)
    : std::runtime_error(engine::Format("line {0}: {1}", line, what)), line(line) {}

static std::string_view Trim(std::string_view text) {
    while (!text.empty() && (text.front() == ' ' || text.front() == '\t')) text.remove_prefix(1);
    while (!text.empty() && (text.back() == ' ' || text.back() == '\t')) text.remove_suffix(1);
    return text;
}

template <class Number>
static bool Read(std::string_view text, Number& number) {
    text = Trim(text);
    // from_chars takes a minus sign but no plus sign, so a leading plus is dropped first.
    if (text.starts_with('+')) text.remove_prefix(1);
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The number has to fill the field: "12a" converts to 12 but stops before the end, so it
    // fails.
    return error == std::errc() && end == text.data() + text.size();
}
bool ReadWhole(std::string_view text, int& number) {
    return Read(text, number);
}

std::vector<std::string_view> ChartLine::Split(std::string_view separators) const {
    std::vector<std::string_view> fields;
    // Empty fields are kept: "a,,b" gives three, and an empty text still gives one, so fields[0]
    // exists for every line.
    for (std::string_view rest = text;;) {
        size_t end = rest.find_first_of(separators);
        fields.push_back(rest.substr(0, end));
        if (end == std::string_view::npos) return fields;
        rest.remove_prefix(end + 1);
    }
}

bool ChartLine::HasKey(std::string_view key, std::string_view& value) const {
    auto fields = Split(":");
    if (fields.size() < 2 || fields[0] != key) return false;
    value = fields[1];
    return true;
}

int ChartLine::Whole(std::string_view field) const {
    int value;
    if (!Read(field, value)) throw BeatmapError(number, "'" + std::string(field) + "' is no whole number in range");
    return value;
}

double ChartLine::Decimal(std::string_view field) const {
    double value;
    // from_chars also accepts "inf" and "nan", which isfinite turns away.
    if (!Read(field, value) || !std::isfinite(value))
        throw BeatmapError(number, "'" + std::string(field) + "' is no number");
    return value;
}

std::string_view ChartLine::Field(const std::vector<std::string_view>& fields, size_t index) const {
    if (index >= fields.size()) throw BeatmapError(number, engine::Format("field {0} is missing", index + 1));
    return fields[index];
}

bool ReadHitObject(const ChartLine& line, int laneCount, std::string_view complaint, HitObject& object) {
    auto fields = line.Split(",:");
    int x;
    if (!ReadWhole(fields[0], x)) {
        engine::WriteLog(engine::LogLevel::Warning, std::string(complaint) + "\"" + std::string(fields[0]) +
                                                        "\" line:\"" + std::string(line.text) + "\"");
        return false;
    }
    object.time = line.Whole(line.Field(fields, 2));
    int type = line.Whole(line.Field(fields, 3));
    int sound = line.Whole(line.Field(fields, 4));
    object.held = type & 128;
    object.endTime = object.held ? line.Whole(line.Field(fields, 5)) : 0;
    object.whistle = sound & 2;
    object.finish = sound & 4;
    object.clap = sound & 8;
    if (laneCount <= 0) throw BeatmapError(line.number, "a note before any usable \"CircleSize\"");
    // A width of 512 is split evenly: with 4 lanes, x = 300 gives 1200 / 512 = 2. The product
    // needs 64 bits, since a large x would overflow an int.
    int64_t place = int64_t(x) * laneCount;
    // Places left of the edge end in column 0, and x = 512 with 4 lanes would give 4, so it is
    // held at 3.
    object.column = place < -511 ? 0 : int(std::min<int64_t>(place / 512, laneCount - 1));
    return true;
}

}  // namespace Durazi
