// The timed visual cues and tempo changes of a chart, and their playback against the music.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/objects/scene.h"

namespace Durazi {

class BeatmapInfo;

enum class VisualBeatmapItemType {
    Undefined,
    SceneLevel0,
    SceneLevel1,
    SceneLevel2,
    Explosion0,
    Explosion1,
    SceneLevelX = 8
};

struct VisualBeatmapItem {
    int id = 0;
    float startTimestamp = 0, endTimestamp = 0;  // seconds
    VisualBeatmapItemType type = VisualBeatmapItemType::Undefined;
    void Fields(engine::FieldList& f) { FIELDS(f, id, startTimestamp, endTimestamp, type); }
};

struct VisualBeatmapTimingItem {
    float timestamp = 0;  // seconds
    float bpm = 0;        // 0 for a timing point without a tempo of its own
    bool isLast = false;  // of the chart: the beat stops here
    void Fields(engine::FieldList& f) { FIELDS(f, timestamp, bpm, isLast); }
};

class ParsedVisualBeatmap : public engine::Object {
public:
    std::vector<VisualBeatmapItem> itemList;
    std::vector<VisualBeatmapTimingItem> timingItemList;
    void Fields(engine::FieldList&) override;

    class Parser {
    public:
        explicit Parser(std::string context) : context_(std::move(context)) {}  // the chart's name, for warnings
        ParsedVisualBeatmap Parse(std::string_view text);                       // throws BeatmapError
        int laneCount = 0;

    private:
        std::string context_;
    };
};

struct PreparedVisualBeatmap {  // the same, with the chart's time offset
    std::vector<VisualBeatmapItem> itemList;
    std::vector<VisualBeatmapTimingItem> timingItemList;
    static PreparedVisualBeatmap LoadVisualBeatmap(const BeatmapInfo& beatmapInfo);
};

// The scenery that answers the cues.
class VisualCueReceiver {
public:
    virtual ~VisualCueReceiver() = default;
    virtual void HandleVisualEffect(const VisualBeatmapItem& item) = 0;
    virtual void HandleBeat(int beat, float period) = 0;  // the beat's number since the last tempo change; seconds
};
class VisualCueReceiverSource {
public:
    virtual ~VisualCueReceiverSource() = default;
    virtual VisualCueReceiver* GetGameplaySceneController() = 0;  // of the skin that is shown; null: none is
};
// The music time that the player hears.
class HeardMusicTime {
public:
    virtual ~HeardMusicTime() = default;
    virtual double HeardPlaybackTime() const = 0;  // seconds
};

class VisualBeatmapController : public engine::Component {
public:
    static constexpr double effectiveBeatingTimeForTheLastTimingItem = 0.03;
    static constexpr double minItemTimeOffsetThreshold = 0.3;

    void Initialize(engine::Ref<HeardMusicTime> gameTimeController,
                    engine::Ref<VisualCueReceiverSource> gameplaySceneManager);
    void LoadVisualBeatmap(const BeatmapInfo* beatmapInfo);
    void StartPlaying();
    void OnUpdate() override;

private:
    void TriggerEffects(double time, VisualCueReceiver* scene);
    void TakeTimingItems(double time);
    void TriggerBeat(double time, VisualCueReceiver* scene);

    std::vector<VisualBeatmapItem> items_;
    std::vector<VisualBeatmapTimingItem> timingItems_;
    engine::Ref<HeardMusicTime> gameTimeController_;
    engine::Ref<VisualCueReceiverSource> gameplaySceneManager_;
    size_t nextItemIndex_ = 0, nextTimingItemIndex_ = 0;
    bool isPlaying_ = false;
    double prevBeatCheckingTime_ = 0;
    const VisualBeatmapTimingItem* curTimingItem_ = nullptr;
    float lastValidBpm_ = 0;
};

}  // namespace Durazi
