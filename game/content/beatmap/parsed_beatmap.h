// Charts as they are stored: read from the public osu! text format into the game's own lanes and note kinds.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "game/content/beatmap/note_item.h"

namespace Durazi {

class ParsedBeatmap : public engine::Object {
public:
    struct ParsedNoteItem {
        enum class CatchSlashConfigType {
            Undefined,
            ClockwiseSlash,
            AntiClockwiseSlash,
            OutwardCSlash,
            InwardCSlash,
            OutwardSlash,
            InwardSlash
        };

        int id = 0;  // of the accepted notes, in the order of the file
        int targetLane = 0;
        float startTimestamp = 0, endTimestamp = 0;  // seconds; the end of held notes only, else 0
        NoteItemType noteType = NoteItemType::Undefined;
        bool isFlippedArrow = false, isAirArrow = false;
        CatchSlashConfigType catchSlashConfigType = CatchSlashConfigType::Undefined;
        int slashConfigParameter = 0;  // a NoteHitDirection, or the place in the list of slides of that type

        NoteItem ToNoteItem(float timeOffset) const;
        void Fields(engine::FieldList& f) {
            FIELDS(f, id, targetLane, startTimestamp, endTimestamp, noteType, isFlippedArrow, isAirArrow,
                   catchSlashConfigType, slashConfigParameter);
        }
    };

    GameModeType gameModeType = GameModeType::Slash;
    std::vector<ParsedNoteItem> parsedNoteItems;  // by start time
    void Fields(engine::FieldList&) override;

    static GameModeType ModeOfFile(std::string_view path);  // its name tells: catch-easy, slash-hard

    class Parser {
    public:
        explicit Parser(GameModeType gameModeType) : gameModeType_(gameModeType) {}
        ParsedBeatmap Parse(std::string_view text);  // throws BeatmapError

        static constexpr float maxAllowedNoteDuration = 60;  // seconds
        int laneCount = 0;                                   // until a "CircleSize" line is read

    private:
        GameModeType gameModeType_;
    };
};

struct BeatmapMetadata {
    std::string audioFile, title, artist, creator, version;
    int bpm = 0;

    static BeatmapMetadata Parse(std::string_view text);  // throws BeatmapError
    std::string ToSummaryString() const;
};

}  // namespace Durazi
