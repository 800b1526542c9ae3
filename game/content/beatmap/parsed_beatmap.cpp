/*
 * Turns a chart's hit objects into notes: the column, the hold flag and the hit sounds together
 * pick a lane, a note type and slash settings. Parse drops notes that are too long or in an
 * ignored column, gets the lane from SlashLane or CatchLane, takes the note type from that lane
 * and lets SetSlashConfig add direction or slide data. A separate parser collects title, audio
 * file and tempo.
 */
#include "game/content/beatmap/parsed_beatmap.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <initializer_list>

#include "engine/base/log.h"
#include "game/content/beatmap/chart_text.h"
#include "game/content/beatmap/lanes.h"

template struct engine::Registered<Durazi::ParsedBeatmap>;

namespace Durazi {

namespace {

constexpr int no = -1;                // no lane
using Columns = std::array<int, 18>;  // column of the chart -> lane

// Filling first matters: a brace list shorter than 18 would leave zeros at the end, and 0 is a
// real lane.
constexpr Columns WithTail(std::initializer_list<int> first) {  // the rest has no lane
    Columns columns;
    columns.fill(no);
    std::copy(first.begin(), first.end(), columns.begin());
    return columns;
}
// The ten places of the hand-target mode: column 5 is left free in the editor, as a gap between the hands.
constexpr Columns Places(int lane) {
    Columns columns;
    columns.fill(no);
    // Places(100) gives column 4 lane 104 and column 6 lane 105, so lanes stay consecutive across
    // the gap; columns 5 and 11 to 17 keep no lane.
    for (int i = 0; i < 10; ++i) columns[i < 5 ? i : i + 1] = lane + i;
    return columns;
}
constexpr Columns With(Columns columns, std::initializer_list<std::pair<int, int>> more) {
    for (auto [column, lane] : more) columns[column] = lane;
    return columns;
}

int LaneIn(const Columns& columns, int column) {
    return column < int(columns.size()) ? columns[column] : no;
}

// A held note on the column for frantic notes: the sounds choose among three kinds.
int FranticLane(const HitObject& note, int plain) {
    return note.whistle ? 201 : note.finish ? 202 : plain;
}

// Columns 0 to 3 share a lane, as do 5 to 8, because StrokeDirection later turns the column into a
// direction. Clap affects that direction and not the lane.
int SlashLane(const HitObject& note) {
    static constexpr Columns finishAndWhistle{40, 40, 40, 40, no, 41, 41, 41, 41, no, no, 14, 15, no, no, no, 50, 50};
    static constexpr Columns whistle{20, 20, 20, 20, no, 21, 21, 21, 21, no, no, 12, 13, no, no, no, 5, 6};
    static constexpr Columns finish = WithTail({30, 30, 30, 30, no, 31, 31, 31, 31});
    static constexpr Columns plain{0, 0, 0, 0, no, 1, 1, 1, 1, no, no, 10, 11, no, no, no, 3, 4};

    int column = note.column;
    // Held notes must be settled before the tables, which know nothing of holding: a held note on
    // column 0 has no lane, while a plain tap there gets lane 0.
    if (note.held) return column == 10 ? FranticLane(note, 9) : column == 16 ? 7 : column == 17 ? 8 : no;
    if (column == 14 || column == 15) {  // bullets
        // The two columns lie 2 lanes apart: column 15 gives 19 plain, 18 with finish and 119 with
        // whistle, column 14 gives 17, 16 and 117.
        int right = column == 15 ? 2 : 0;
        if (note.whistle) return note.finish ? no : 117 + right;
        return (note.finish ? 16 : 17) + right;
    }
    // The combined case goes first, as a note with both sounds would otherwise match the whistle
    // table: column 16 gives 50 here, but 5 with whistle alone.
    if (note.finish && note.whistle) return LaneIn(finishAndWhistle, column);
    return LaneIn(note.whistle ? whistle : note.finish ? finish : plain, column);
}

int CatchLane(const HitObject& note) {
    static constexpr Columns clockwise = Places(100), antiClockwise = Places(120), outwardC = Places(140),
                             inwardC = Places(160), outward = Places(40), inward = Places(60);
    static constexpr Columns pairs = With(Places(20), {{12, 30}, {13, 81}, {14, 83}});
    static constexpr Columns singles = With(Places(0), {{12, 10}, {13, 80}, {14, 82}});

    if (note.held) return note.column == 17 ? FranticLane(note, 11) : no;
    // Goes from most sounds to fewest, so that a combination is not taken for one of its parts.
    // Finish and clap on column 7 pick Places(140) and yield lane 146.
    const Columns& columns = note.finish && note.clap && note.whistle ? clockwise
                             : note.finish && note.whistle            ? antiClockwise
                             : note.finish && note.clap               ? outwardC
                             : note.whistle && note.clap              ? inwardC
                             : note.finish                            ? outward
                             : note.clap                              ? pairs
                             : note.whistle                           ? inward
                                                                      : singles;
    return LaneIn(columns, note.column);
}

bool IsIgnored(GameModeType mode, int column) {
    return mode == GameModeType::Slash ? column == 4 || column == 9 || column == 13 : column == 5 || column == 11;
}

using Item = ParsedBeatmap::ParsedNoteItem;

// Lane mode: the column is the direction of the stroke, a clap turns it by an eighth.
int StrokeDirection(const HitObject& note) {
    using enum NoteHitDirection;
    // Both arrays must keep the same order, because one place indexes either: column 7 is place 2,
    // so Left, or UpLeft with a clap.
    static constexpr NoteHitDirection straight[] = {Up, Down, Left, Right},
                                      diagonal[] = {UpRight, DownLeft, UpLeft, DownRight};
    if (note.column > 8 || note.column == 4) return int(NoteHitDirection::Undefined);
    int place = note.column % 5;  // 0 to 3 on both sides of the free column
    return int((note.clap ? diagonal : straight)[place]);
}

// Tests the sounds in the same order as CatchLane; the two must change together, or a note's lane
// and slide type disagree. A lone clap or no sound means no slide.
Item::CatchSlashConfigType SlideType(const HitObject& note) {
    using enum Item::CatchSlashConfigType;
    if (note.finish && note.clap && note.whistle) return ClockwiseSlash;
    if (note.finish && note.whistle) return AntiClockwiseSlash;
    if (note.finish && note.clap) return OutwardCSlash;
    if (note.whistle && note.clap) return InwardCSlash;
    if (note.finish) return OutwardSlash;
    if (note.whistle) return InwardSlash;
    return Item::CatchSlashConfigType::Undefined;
}

void SetSlashConfig(Item& item, const HitObject& note, GameModeType mode) {
    if (mode == GameModeType::Slash) {
        item.slashConfigParameter = StrokeDirection(note);
        return;
    }
    // Keeps out the held note of column 17, whose whistle or finish picks a frantic kind and would
    // otherwise be read as a slide.
    if (note.column > 10) return;
    item.catchSlashConfigType = SlideType(note);
    // Skips the gap as Places does: column 7 becomes 6, the offset of its lane from the first lane
    // of that slide type.
    if (item.catchSlashConfigType != Item::CatchSlashConfigType::Undefined)
        item.slashConfigParameter = note.column > 5 ? note.column - 1 : note.column;
}

}  // namespace

void ParsedBeatmap::Fields(engine::FieldList& f) {
    FIELDS(f, gameModeType, parsedNoteItems);
}

GameModeType ParsedBeatmap::ModeOfFile(std::string_view path) {
    // Without a slash rfind returns npos, and npos + 1 wraps to 0, so the whole path is kept. A
    // name that does not begin with lower-case "catch" counts as Slash.
    path.remove_prefix(path.rfind('/') + 1);
    return path.starts_with("catch") ? GameModeType::Catch : GameModeType::Slash;
}

ParsedBeatmap ParsedBeatmap::Parser::Parse(std::string_view text) {
    if (gameModeType_ != GameModeType::Slash && gameModeType_ != GameModeType::Catch)
        throw std::out_of_range("gameModeType");
    ParsedBeatmap beatmap;
    beatmap.gameModeType = gameModeType_;
    auto& items = beatmap.parsedNoteItems;

    ForEachChartLine(text, [&](std::string_view section, const ChartLine& line) {
        std::string_view value;
        // Hit objects are read with this count, so the line has to come before them. As a member
        // it also stays for a later Parse on the same parser.
        if (section == "Difficulty" && line.HasKey("CircleSize", value)) laneCount = line.Whole(value);
        if (section != "HitObjects") return;
        HitObject note;
        if (!ReadHitObject(line, laneCount, "Beatmap issue: xCoord is invalid:", note)) return;
        if (note.End() - note.Start() > maxAllowedNoteDuration || IsIgnored(gameModeType_, note.column)) return;

        Item item;
        item.targetLane = gameModeType_ == GameModeType::Slash ? SlashLane(note) : CatchLane(note);
        if (item.targetLane == no) {
            engine::LogWarning("Beatmap issue: note is invalid at time={0}s lane={1} W={2} F={3} C={4} Hold={5}",
                               note.Start(), note.column, note.whistle, note.finish, note.clap, note.held);
            return;
        }
        const Lane& lane = LaneOf(gameModeType_, item.targetLane);
        item.noteType = lane.type;
        if (lane.type == NoteItemType::Arrow) {
            item.isFlippedArrow = lane.side != lane.hand;
            item.isAirArrow = lane.height == LaneHeight::High;
        }
        SetSlashConfig(item, note, gameModeType_);
        // Numbered before sorting, so after the stable sort below an id need not equal the note's
        // index.
        item.id = int(items.size());
        item.startTimestamp = note.Start();
        item.endTimestamp = note.End();
        items.push_back(item);
    });
    std::stable_sort(items.begin(), items.end(), [](auto& a, auto& b) { return a.startTimestamp < b.startTimestamp; });
    return beatmap;
}

BeatmapMetadata BeatmapMetadata::Parse(std::string_view text) {
    BeatmapMetadata data;
    ForEachChartLine(text, [&](std::string_view section, const ChartLine& line) {
        std::string_view value;
        if (section == "General" && line.HasKey("AudioFilename", value)) {
            data.audioFile = value.starts_with(' ') ? value.substr(1) : value;
        } else if (section == "Metadata") {
            if (line.HasKey("Title", value)) data.title = value;
            if (line.HasKey("Artist", value)) data.artist = value;
            if (line.HasKey("Creator", value)) data.creator = value;
            if (line.HasKey("Version", value)) data.version = value;
        } else if (section == "TimingPoints") {
            double beatLength = line.Decimal(line.Field(line.Split(","), 1));  // milliseconds; negative when inherited
            // Adding 0.5 makes the cast below round a positive tempo: 500 ms gives 120.5 and then
            // 120.
            double bpm = beatLength == 0 ? 0 : 60000 / beatLength + 0.5;
            // Casting a double outside the range of int is undefined, so such a tempo becomes 0,
            // as does NaN, which fails the comparison.
            data.bpm = std::abs(bpm) < INT_MAX ? int(bpm) : 0;
        }
    });
    return data;
}

std::string BeatmapMetadata::ToSummaryString() const {
    return engine::Format("Audio: {0}\nTitle: {1}\nArtist: {2}\nCreator: {3}\nVersion: {4}\nBPM: {5}", audioFile, title,
                          artist, creator, version, bpm);
}

}  // namespace Durazi
