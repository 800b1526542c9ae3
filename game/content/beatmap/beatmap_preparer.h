// Turns a stored chart into the notes of one play: offset, modifier, pairs, sequences, weights.
#pragma once
#include <map>
#include <vector>

#include "engine/objects/scene.h"
#include "game/content/beatmap/note_item.h"

namespace Durazi {

class BeatmapInfo;

enum class BeatmapModType {
    None,
    SlashDoorToAvoid,
    SlashArrowToBullet,
    SlashArrowToDownArrow,
    SlashArrowToRing,
    CatchSlideToTouch,
    SlashAvoidToUpAvoid
};

namespace BeatmapModTypeUtils {
std::map<int, int> LaneIndexModSpec(BeatmapModType modType, GameModeType gameModeType);  // old lane -> new lane
}

struct PreparedBeatmap {
    std::vector<NoteItemPtr> noteList;  // by start time
    std::map<int, std::vector<NoteItemPtr>> noteListByLaneIndex;

    float StartEndNoteTimeSpan() const;  // seconds from the first note's start to the last one's end
    float TotalWeight() const;           // what a perfect play adds up to
};
using PreparedBeatmapPtr = std::shared_ptr<const PreparedBeatmap>;

class BeatmapPreparer {
public:
    struct BeatmapParserConfig {
        GameModeType gameModeType = GameModeType::Slash;
        BeatmapModType modType = BeatmapModType::None;
    };
    void SetConfig(BeatmapParserConfig config) { config_ = config; }
    PreparedBeatmap LoadBeatmap(const BeatmapInfo& beatmapInfo) const;

private:
    BeatmapParserConfig config_;
};

// Marks the notes that end within a second of the last one. The notes are in the order of their start.
void MarkLastBatch(const std::vector<NoteItemPtr>& notes);

class BeatmapController : public engine::Component {
public:
    engine::Event<const PreparedBeatmapPtr&> BeatmapLoaded;

    // Null, and no event, for a chart that is absent, not available or empty of content.
    PreparedBeatmapPtr LoadBeatmap(const BeatmapInfo* beatmapInfo);
    void SetBeatmapModType(BeatmapModType modType);  // for the next load
    bool IsBeatmapLoaded() const { return isBeatmapLoaded_; }

private:
    BeatmapPreparer preparer_;
    BeatmapModType beatmapModType_ = BeatmapModType::None;
    bool isBeatmapLoaded_ = false;
};

}  // namespace Durazi
