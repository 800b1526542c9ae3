/*
 * Turns chart text into two time-ordered lists, visual cues and tempo items, and replays them
 * against the music the player hears. A loaded chart is copied with its time offset into the
 * controller, and OnUpdate then moves a cursor through each list as time passes. Initialize has to
 * supply the clock, without which OnUpdate does nothing, and StartPlaying must follow a load,
 * because loading leaves the cursors where they were.
 */
#include "game/content/beatmap/visual_beatmap.h"

#include <algorithm>
#include <cmath>

#include "engine/base/log.h"
#include "game/content/beatmap/chart_text.h"
#include "game/content/config/music_info.h"

template struct engine::Registered<Durazi::ParsedVisualBeatmap>;
template struct engine::Registered<Durazi::VisualBeatmapController>;

namespace Durazi {

void ParsedVisualBeatmap::Fields(engine::FieldList& f) {
    FIELDS(f, itemList, timingItemList);
}

static VisualBeatmapItemType CueType(const HitObject& cue) {
    using enum VisualBeatmapItemType;
    // Finish beats whistle and whistle beats clap when several sounds are set.
    if (cue.column == 0)
        return cue.finish ? SceneLevel2 : cue.whistle ? SceneLevel1 : cue.clap ? SceneLevelX : SceneLevel0;
    if (cue.column == 1) return cue.whistle ? Explosion1 : Explosion0;
    return Undefined;
}

ParsedVisualBeatmap ParsedVisualBeatmap::Parser::Parse(std::string_view text) {
    ParsedVisualBeatmap beatmap;
    ForEachChartLine(text, [&](std::string_view section, const ChartLine& line) {
        std::string_view value;
        if (section == "Difficulty" && line.HasKey("CircleSize", value)) laneCount = line.Whole(value);
        if (section == "TimingPoints") {
            auto fields = line.Split(",");
            double beatLength = line.Decimal(line.Field(fields, 1));  // milliseconds; negative when inherited
            // Times become seconds, and 500 ms per beat becomes 60000 / 500 = 120 bpm. A zero or
            // negative length is stored as 0, on which the controller keeps the tempo it had.
            beatmap.timingItemList.push_back({.timestamp = float(line.Decimal(fields[0]) / 1000),
                                              .bpm = beatLength > 0 ? float(60000 / beatLength) : 0});
        }
        if (section != "HitObjects") return;
        HitObject cue;
        if (!ReadHitObject(line, laneCount, "Beatmap issue (" + context_ + "): xCoord is invalid:", cue)) return;
        auto type = CueType(cue);
        if (type == VisualBeatmapItemType::Undefined)
            return engine::LogWarning("({0}) Undefined-type note at time={1}", context_, cue.Start());
        beatmap.itemList.push_back({int(beatmap.itemList.size()), cue.Start(), cue.End(), type});
    });
    // The controller walks each list with one forward index, so an item out of order would hold
    // back those behind it.
    std::ranges::stable_sort(beatmap.itemList, {}, &VisualBeatmapItem::startTimestamp);
    std::ranges::stable_sort(beatmap.timingItemList, {}, &VisualBeatmapTimingItem::timestamp);
    // Marked after sorting, since the last line of the file need not be the latest in time.
    if (!beatmap.timingItemList.empty()) beatmap.timingItemList.back().isLast = true;
    return beatmap;
}

PreparedVisualBeatmap PreparedVisualBeatmap::LoadVisualBeatmap(const BeatmapInfo& beatmapInfo) {
    // Works on copies, so that the offset is not added to the parsed chart again at the next load.
    PreparedVisualBeatmap prepared{beatmapInfo.visualBeatmap->itemList, beatmapInfo.visualBeatmap->timingItemList};
    for (auto& item : prepared.itemList) {
        item.startTimestamp += beatmapInfo.globalTimeOffset;
        item.endTimestamp += beatmapInfo.globalTimeOffset;
    }
    for (auto& item : prepared.timingItemList) item.timestamp += beatmapInfo.globalTimeOffset;
    return prepared;
}

void VisualBeatmapController::Initialize(engine::Ref<HeardMusicTime> gameTimeController,
                                         engine::Ref<VisualCueReceiverSource> gameplaySceneManager) {
    gameTimeController_ = gameTimeController;
    gameplaySceneManager_ = gameplaySceneManager;
}

void VisualBeatmapController::LoadVisualBeatmap(const BeatmapInfo* beatmapInfo) {
    if (!beatmapInfo || !beatmapInfo->isAvailable || !beatmapInfo->visualBeatmap)
        return engine::LogInfo("No visual beatmap");
    auto prepared = PreparedVisualBeatmap::LoadVisualBeatmap(*beatmapInfo);
    items_ = std::move(prepared.itemList);
    timingItems_ = std::move(prepared.timingItemList);
    // The old pointer led into the list that was just replaced.
    curTimingItem_ = nullptr;
}

void VisualBeatmapController::StartPlaying() {
    nextItemIndex_ = nextTimingItemIndex_ = 0;
    isPlaying_ = true;
}

void VisualBeatmapController::OnUpdate() {
    if (!isPlaying_ || !gameTimeController_) return;
    double time = gameTimeController_->HeardPlaybackTime();
    VisualCueReceiver* scene = gameplaySceneManager_ ? gameplaySceneManager_->GetGameplaySceneController() : nullptr;
    TriggerEffects(time, scene);
    // Comes before the beat check, which has to measure from the tempo item in force at this time.
    TakeTimingItems(time);
    TriggerBeat(time, scene);
}

void VisualBeatmapController::TriggerEffects(double time, VisualCueReceiver* scene) {
    // Fixed before the loop moves the index. With a first frame at 0.8, a cue at 0.1 is sent
    // although it is 0.7 late; in later frames a cue more than 0.3 late is passed over without
    // being sent.
    bool catchUp = time < 1 && nextItemIndex_ == 0;  // everything that is due when the song begins
    for (; nextItemIndex_ < items_.size() && time > items_[nextItemIndex_].startTimestamp; ++nextItemIndex_) {
        auto& item = items_[nextItemIndex_];
        bool inTime = std::abs(time - item.startTimestamp) <= minItemTimeOffsetThreshold;
        if (scene && (catchUp || inTime)) scene->HandleVisualEffect(item);
    }
}

void VisualBeatmapController::TakeTimingItems(double time) {
    for (; nextTimingItemIndex_ < timingItems_.size() && time > timingItems_[nextTimingItemIndex_].timestamp;
         ++nextTimingItemIndex_) {
        curTimingItem_ = &timingItems_[nextTimingItemIndex_];
        if (curTimingItem_->bpm > 0) lastValidBpm_ = curTimingItem_->bpm;
    }
}

void VisualBeatmapController::TriggerBeat(double time, VisualCueReceiver* scene) {
    if (!curTimingItem_ || !scene || lastValidBpm_ <= 0) return;
    double begin = curTimingItem_->timestamp;
    if (curTimingItem_->isLast && time > begin + effectiveBeatingTimeForTheLastTimingItem) return;
    if (time > prevBeatCheckingTime_) {
        double period = 60 / double(lastValidBpm_);
        int beat = int((time - begin) / period);
        // A beat falls where the whole number of periods changes. At 120 bpm from 10 s, going from
        // 10.98 to 11.02 moves the count from 1 to 2 and sends beat 2 with period 0.5. If one
        // frame spans several beats, just the latest is sent.
        if (beat != int((prevBeatCheckingTime_ - begin) / period)) scene->HandleBeat(beat, float(period));
    }
    // Also set when time has gone back, so that beats resume from the new position.
    prevBeatCheckingTime_ = time;
}

}  // namespace Durazi
