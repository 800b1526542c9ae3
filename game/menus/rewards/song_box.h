// A song box: it flies in, fills with the shards that arrive, opens, and leaves the cover of its song.
#pragma once
#include "engine/objects/scene.h"
#include "game/content/config/music_info.h"

namespace engine {
class Animator;
class Canvas;
class FeedbackSequence;
class Fillable;
class Text;
}  // namespace engine

namespace Durazi {

class DifficultyNameSelector;
class DifficultyStarsConfig;
class MusicInfoJacket;

// At the root of each box.
class SongBoxConfig final : public engine::Component {
public:
    engine::Ref<engine::Animator> animator;
    engine::Ref<engine::Fillable> fillPattern;  // how full it is
    engine::Ref<engine::Node> particlesRoot;    // where its effects are placed
    void Fields(engine::FieldList&) override;
};

// The shards that were collected towards the next box of a difficulty.
class SongBoxProgressBar final : public engine::Component {
public:
    engine::Ref<engine::FeedbackSequence> entryAnimator;
    engine::Ref<DifficultyNameSelector> difficultyNameSelector;
    engine::Ref<engine::Text> progressLabel;
    engine::Ref<engine::Graphic> previewFillBar, currFillBar;  // they end at their anchor
    engine::Asset<DifficultyStarsConfig> colorConfig;
    float previewAlpha = .4f;
    void Fields(engine::FieldList&) override;

    // The preview shows where it will stand with `numShards` more.
    void Initialize(BeatmapDifficulty shardType, int currProgress, int numShards, int inputRequirement);
    float FillRatio() const { return RatioOf(progress_); }
    float Increment();  // by a shard; the ratio afterwards
    void ResetPreview();
    engine::Task<> Present();
    engine::Task<> Dismiss();

private:
    float RatioOf(int progress) const;
    void ShowProgress();
    int progress_ = 0, requirement_ = 0;
};

class SongBoxAnimator final : public engine::Component {
public:
    engine::Ref<engine::Node> songBoxContainer, musicInfoJacketContainer;
    engine::Ref<engine::Canvas> musicInfoJacketCanvas;
    engine::Ref<MusicInfoJacket> musicInfoJacket;
    engine::Ref<engine::FeedbackSequence> dismissAnimator;
    engine::Ref<engine::FeedbackSequence> arrivalCamera, openingCamera;  // the camera feels the landing and the burst
    engine::Ref<engine::FeedbackSequence> jacketEntry;
    engine::Asset<engine::Node> incrementEffectTemplate;
    void Fields(engine::FieldList&) override;

    static constexpr const char *songBoxFlyInState = "songbox_flyingIn", *songBoxOpenState = "songbox_open",
                                *songBoxIdleState = "songbox_idle", *songBoxShakeState = "songbox_shake";
    // The lengths of what the clips show: it has landed, its song appears, the box is gone.
    static constexpr int songBoxOpenDelayMs = 2750, musicInfoJacketDelayMs = 5350, songBoxOpenExtraDurationMs = 2100;

    void Initialize(const SongBoxConfig& songBoxTemplate);
    void Prepare(engine::Ref<SongBoxProgressBar> songBoxProgressBar, const engine::Asset<MusicInfo>& musicInfo);
    void SetFillAmount(float amount);
    engine::Task<> Present();
    engine::Task<> Open();
    engine::Task<> Idle();
    void Increment();  // a shard has arrived

    struct WorldCoords {
        engine::vec3 center, size;
    };
    WorldCoords GetMusicInfoWorldCoords() const;  // of the cover
    void SetMusicInfoJacketVisibility(bool visible);
    engine::Task<> DismissMusicInfoJacket();

private:
    engine::Ref<SongBoxConfig> songBox_;
    engine::Ref<SongBoxProgressBar> songBoxProgressBar_;
    bool hasIncrementedBefore_ = false, hasFilledUpBefore_ = false;
};

}  // namespace Durazi
