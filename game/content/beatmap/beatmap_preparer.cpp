#include "game/content/beatmap/beatmap_preparer.h"

#include <stdexcept>

#include "engine/base/log.h"
#include "game/content/beatmap/lanes.h"
#include "game/content/beatmap/parsed_beatmap.h"
#include "game/content/config/music_info.h"

template struct engine::Registered<Durazi::BeatmapController>;

namespace Durazi {

namespace {

using Notes = std::vector<NoteItemPtr>;

SlashConfigPtr CatchSlide(ParsedBeatmap::ParsedNoteItem::CatchSlashConfigType type, int index) {
    using enum ParsedBeatmap::ParsedNoteItem::CatchSlashConfigType;
    auto& layout = CatchGameConfig::Instance();
    switch (type) {
        case ClockwiseSlash:
            return layout.clockwiseSlashConfigs.at(size_t(index));
        case AntiClockwiseSlash:
            return layout.antiClockwiseSlashConfigs.at(size_t(index));
        case OutwardCSlash:
            return layout.outwardCSlashConfigs.at(size_t(index));
        case InwardCSlash:
            return layout.inwardCSlashConfigs.at(size_t(index));
        case OutwardSlash:
            return layout.outwardSlashConfigs.at(size_t(index));
        case InwardSlash:
            return layout.inwardSlashConfigs.at(size_t(index));
        default:
            throw std::out_of_range("catchSlashConfigType");
    }
}

void ModifyDirection(NoteItem& note, BeatmapModType modType) {
    if (modType > BeatmapModType::SlashAvoidToUpAvoid) throw std::out_of_range("modType");
    if (modType != BeatmapModType::SlashArrowToDownArrow || note.HitDirection() <= NoteHitDirection::Customized) return;
    auto down = std::make_shared<NoteSlashConfig>(*note.slashConfig);
    down->type = NoteHitDirection::Down;
    note.slashConfig = std::move(down);
}

// What comes on a lane. Nothing does on some that a chart in a data file may name; other numbers are no lanes.
const Lane& LaneFor(GameModeType mode, int index) {
    static const Lane nothing;
    const auto& lanes = LanesOf(mode);
    if (const auto lane = lanes.find(index); lane != lanes.end()) return lane->second;
    if (mode == GameModeType::Catch || (index >= 0 && index <= 50)) return nothing;
    engine::LogError("Unexpected laneIndex: {0}", index);
    throw std::out_of_range("laneIndex");
}

// Some rings follow the latest arrow of their hand: they move to a lane of its own kind and show its direction.
void FollowArrows(Notes& notes, LaneSide hand) {
    const int ringLane = LaneLike(GameModeType::Slash, {NoteItemType::Ring, hand});
    NoteItemPtr mother;
    for (auto& note : notes) {
        const Lane& lane = LaneFor(GameModeType::Slash, note->targetLane);
        if (note->targetLane == ringLane) {
            if (!mother) {
                engine::LogWarning("Unexpected post-slash touch note without a mother note assigned.");
                continue;
            }
            note->isPostSlashRingNote = true;
            note->postSlashRingMotherNoteSlashConfig = mother->slashConfig;
            note->targetLane = mother->targetLane + ringAfterArrow;
        } else if (lane.type == NoteItemType::Arrow && lane.hand == hand) {
            mother = note;
        }
    }
}

void MarkPairs(Notes& notes, NoteItemType type) {
    std::map<float, NoteItem*> firstAt;
    for (auto& note : notes) {
        if (note->noteType != type) continue;
        auto [first, isNew] = firstAt.emplace(note->startTimestamp, note.get());
        if (isNew) continue;
        first->second->pairNoteType = PairNoteType::PairNoteFirst;
        note->pairNoteType = PairNoteType::PairNoteSecond;
    }
}

// Notes of one lane that follow each other faster than this (in seconds) belong together. 0: never.
float ConnectionGap(const Lane& lane) {
    using enum NoteItemType;
    if (lane.type == SingleCatch || lane.type == Wheel) return 0.3f;
    return lane.type == Ring || lane.type == Bullet ? 0.5f : 0;
}

void MarkSequence(std::span<const NoteItemPtr> run) {
    if (run.size() < 2) return;
    float start = run.front()->startTimestamp, duration = run.back()->startTimestamp - start;
    for (size_t i = 0; i < run.size(); ++i) {
        run[i]->sequenceIndex = int(i);
        run[i]->sequenceLength = int(run.size());
        run[i]->sequenceOffsetTime = run[i]->startTimestamp - start;
        run[i]->sequenceDuration = duration;
    }
}

void MarkSequences(const Notes& lane, float gap) {
    size_t first = 0;
    for (size_t i = 1; i <= lane.size(); ++i) {
        if (i < lane.size() && lane[i]->startTimestamp < lane[i - 1]->startTimestamp + gap) continue;
        MarkSequence(std::span(lane).subspan(first, i - first));
        first = i;
    }
}

}  // namespace

void MarkLastBatch(const std::vector<NoteItemPtr>& notes) {
    if (notes.empty()) return;
    float last = notes.back()->EndTimestamp();
    int count = 0;
    for (auto& note : notes) count += note->isInLastBatch = note->EndTimestamp() > last - 1;
    for (auto& note : notes)
        if (note->isInLastBatch) note->lastBatchCount = count;
}

NoteItem ParsedBeatmap::ParsedNoteItem::ToNoteItem(float timeOffset) const {
    NoteItem note;
    note.id = id;
    note.startTimestamp = startTimestamp + timeOffset;
    note.endTimestamp = endTimestamp + timeOffset;
    note.targetLane = targetLane;
    note.noteType = noteType;
    note.isFlippedArrow = isFlippedArrow;
    note.isAirArrow = isAirArrow;
    if (catchSlashConfigType != CatchSlashConfigType::Undefined) {
        note.slashConfig = CatchSlide(catchSlashConfigType, slashConfigParameter);
    } else {
        auto own = std::make_shared<NoteSlashConfig>();
        own->type = NoteHitDirection(slashConfigParameter);
        note.slashConfig = std::move(own);
    }
    return note;
}

static Lane Modified(Lane lane, BeatmapModType modType) {
    using enum NoteItemType;
    using enum LaneSide;
    switch (modType) {
        case BeatmapModType::SlashDoorToAvoid:
            if (lane.type == Door) return {Avoid, Middle, lane.side == Left ? Right : Left};
            break;
        case BeatmapModType::SlashArrowToBullet:
            if (lane.type == Arrow)
                return {Bullet, lane.hand, lane.hand, lane.height == LaneHeight::High ? LaneHeight::Low : lane.height};
            break;
        case BeatmapModType::SlashArrowToRing:
            if (lane.type == Arrow) return {Ring, lane.hand, lane.hand, lane.height};
            break;
        case BeatmapModType::SlashAvoidToUpAvoid:
            if (lane.type == Avoid) return {Avoid, Middle, Middle, LaneHeight::High};
            break;
        case BeatmapModType::CatchSlideToTouch:
            if (lane.type == SlideCatch) lane.type = SingleCatch;
            break;
        default:
            break;
    }
    return lane;
}
std::map<int, int> BeatmapModTypeUtils::LaneIndexModSpec(BeatmapModType modType, GameModeType gameModeType) {
    std::map<int, int> lanes;
    for (auto& [index, lane] : LanesOf(gameModeType))
        if (const Lane other = Modified(lane, modType); other != lane) lanes[index] = LaneLike(gameModeType, other);
    return lanes;
}

float PreparedBeatmap::StartEndNoteTimeSpan() const {
    return noteList.empty() ? 0 : noteList.back()->EndTimestamp() - noteList.front()->startTimestamp;
}
float PreparedBeatmap::TotalWeight() const {
    float total = 0;
    for (auto& note : noteList) total += float(note->accuracyWeight);
    return total;
}

PreparedBeatmap BeatmapPreparer::LoadBeatmap(const BeatmapInfo& beatmapInfo) const {
    auto& parsed = *beatmapInfo.baseBeatmap;
    if (beatmapInfo.gameModeType != parsed.gameModeType) engine::LogError("Unmatched game mode type");
    auto lanes = BeatmapModTypeUtils::LaneIndexModSpec(config_.modType, parsed.gameModeType);

    PreparedBeatmap beatmap;
    Notes& notes = beatmap.noteList;
    for (auto& item : parsed.parsedNoteItems) {
        auto note = std::make_shared<NoteItem>(item.ToNoteItem(beatmapInfo.globalTimeOffset));
        if (auto lane = lanes.find(note->targetLane); lane != lanes.end()) note->targetLane = lane->second;
        ModifyDirection(*note, config_.modType);
        notes.push_back(std::move(note));
    }
    MarkLastBatch(notes);

    if (config_.gameModeType == GameModeType::Slash) {
        FollowArrows(notes, LaneSide::Left);
        FollowArrows(notes, LaneSide::Right);
        MarkPairs(notes, NoteItemType::Arrow);
    } else if (config_.gameModeType == GameModeType::Catch) {
        MarkPairs(notes, NoteItemType::SlideCatch);
        MarkPairs(notes, NoteItemType::SingleCatch);
    } else {
        throw std::out_of_range("gameModeType");
    }

    for (auto& note : notes) beatmap.noteListByLaneIndex[note->targetLane].push_back(note);
    for (auto& [lane, laneNotes] : beatmap.noteListByLaneIndex)
        if (float gap = ConnectionGap(LaneFor(config_.gameModeType, lane))) MarkSequences(laneNotes, gap);
    for (auto& note : notes) note->accuracyWeight = note->IsSequenceFollower() ? 1 : 10;
    return beatmap;
}

PreparedBeatmapPtr BeatmapController::LoadBeatmap(const BeatmapInfo* beatmapInfo) {
    if (!beatmapInfo || !beatmapInfo->isAvailable || !beatmapInfo->baseBeatmap) {
        engine::LogWarning("No beatmap");
        return nullptr;
    }
    preparer_.SetConfig({beatmapInfo->gameModeType, beatmapModType_});
    auto beatmap = std::make_shared<const PreparedBeatmap>(preparer_.LoadBeatmap(*beatmapInfo));
    isBeatmapLoaded_ = true;
    BeatmapLoaded.Raise(beatmap);
    return beatmap;
}

void BeatmapController::SetBeatmapModType(BeatmapModType modType) {
    beatmapModType_ = modType;
    if (isBeatmapLoaded_) engine::LogWarning("beatmap is loaded already. Setting modType won't take effect.");
}

}  // namespace Durazi
